import type { Category } from './goods'

/** The names from the first level down to a category, itself included. */
export function pathOf(tree: Category[], id: number): string[] {
  for (const category of tree) {
    if (category.category_id === id) return [category.name]
    const below = pathOf(category.children ?? [], id)
    if (below.length) return [category.name, ...below]
  }
  return []
}
