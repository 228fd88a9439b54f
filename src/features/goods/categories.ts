import type { Category } from './goods'

/** From the first level down to a category, itself included. */
export function pathTo(tree: Category[], id: number): Category[] {
  for (const category of tree) {
    if (category.category_id === id) return [category]
    const below = pathTo(category.children ?? [], id)
    if (below.length) return [category, ...below]
  }
  return []
}
export const pathOf = (tree: Category[], id: number) => pathTo(tree, id).map(({ name }) => name)
