import { pathTo } from '@/ui/options'
import type { Category } from './goods'

/** Returns the name of a category after those of its parents: "蔬菜 / 叶菜". */
export const pathOf = (tree: Category[], id: number) =>
  pathTo(tree, id, 'category_id')
    .map(({ name }) => name)
    .join(' / ')
