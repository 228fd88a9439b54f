import { shallowRef } from 'vue'
import type { Page } from './stack'

/** The current page, which is the visible one. `undefined` while the app starts. */
export const topPage = shallowRef<Page>()
