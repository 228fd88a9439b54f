import { brand, goodsLabel } from '@/features/goods/goods.filters'
import type { DrawerFilter } from '@/ui/filters/filters'

export const goodsPriceManagePopupFilterList: DrawerFilter[] = [brand, { ...goodsLabel, name: '推荐标签' }]
