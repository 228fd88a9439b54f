import { pathTo } from '@/ui/options'
import type { Category } from './goods'

/** "蔬菜 / 叶菜": a category below those that it belongs to. */
export const pathOf = (tree: Category[], id: number) =>
  pathTo(tree, id, 'category_id')
    .map(({ name }) => name)
    .join(' / ')
