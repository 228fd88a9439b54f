import { shallowRef } from 'vue'
import type { Page } from './stack'

/** The page on show; none while the app starts. */
export const topPage = shallowRef<Page>()
