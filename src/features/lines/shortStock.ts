import { openOverlay } from '@/kit/device/overlay'
import type { ShortStock } from '@/kit/request'
import InsufficientInventory from './InsufficientInventory.vue'

export const showShortStock = (goods: ShortStock[]) => openOverlay(InsufficientInventory, { goods })
