import type { ManageInfo, Right } from '@/features/session/session'
import { groups, type MenuEntry } from './catalogue'

export interface Viewer extends Pick<Partial<ManageInfo>, 'info' | 'role' | 'shop'> {
  purview: Pick<Right, 'purview_tag'>[]
}

const isOwner = ({ info }: Viewer) => info?.type === 1
const tagsOf = ({ role }: Viewer) => role?.home_data ?? []

/** If the list of rights is empty, all entries are shown. The server checks every request anyway. */
const allowed = (apps: MenuEntry[], { purview }: Viewer) =>
  purview.length ? apps.filter((app) => purview.some((right) => right.purview_tag === app.purview_tag)) : apps

export function menuFor(viewer: Viewer): { title: string; list: MenuEntry[] }[] {
  const splits = viewer.shop?.order_split_status === 1
  return groups
    .filter(({ tag }) =>
      tag === 'retail_related'
        ? tagsOf(viewer).includes(tag) && viewer.purview.some((right) => right.purview_tag === 'retail')
        : isOwner(viewer) || tagsOf(viewer).includes(tag),
    )
    .map(({ title, list, unlisted = [] }) => ({
      title,
      list: allowed([...list, ...unlisted], viewer).filter((app) => !app.permission || splits),
    }))
}

/** The groups that the search covers, in the order of its results. Retail entries can't be searched. */
const SEARCHED = [
  'order_related',
  'customer_related',
  'goods_related',
  'stock_related',
  'finance_related',
  'fresh_set',
  'statement_related',
  'market_related',
]

export function searchMenu(viewer: Viewer, text: string): MenuEntry[] {
  if (!text) return []
  const lists = SEARCHED.filter((tag) => tagsOf(viewer).includes(tag)).flatMap((tag) => groups.find((group) => group.tag === tag)!.list)
  return allowed(lists, viewer).filter((app) => app.text.includes(text))
}

const COUNTED = [
  'order_related',
  'customer_related',
  'goods_related',
  'stock_related',
  'fresh_set',
  'order_item',
  'customer_item',
  'stock_item',
]

export function hasNothingToDo(viewer: Viewer): boolean {
  const tags = [...tagsOf(viewer), ...(viewer.role?.todo ?? [])]
  return !isOwner(viewer) && !COUNTED.some((tag) => tags.includes(tag))
}
