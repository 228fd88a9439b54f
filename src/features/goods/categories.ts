import type { Option } from '@/ui/options'
import type { Category, GoodsLabel } from './goods'

/** What the pickers around goods answer. */
declare module '@/kit/pages' {
  interface PageEvents {
    selectParentCategory: { parent_id: number; parent_name: string }
    selectCategory: { category_id: number; category_name: string }
    selectBrand: { brand_id: number; brand_name: string }
    selectLabels: GoodsLabel[]
    /** a value to split orders by; a category with those above it, from the first level down */
    selectSplitPath: Option[]
  }
}

/** The names from the first level down to a category, itself included. */
export function pathOf(tree: Category[], id: number): string[] {
  for (const category of tree) {
    if (category.category_id === id) return [category.name]
    const below = pathOf(category.children ?? [], id)
    if (below.length) return [category.name, ...below]
  }
  return []
}
