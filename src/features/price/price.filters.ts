import type { DrawerFilter } from '@/features/filters/filters'
import { brand, goodsLabel } from '@/features/goods/goods.filters'

export const goodsPriceManagePopupFilterList: DrawerFilter[] = [brand, { ...goodsLabel, name: '推荐标签' }]
