import { watch } from 'vue'
import { compare } from '@/common/money'
import type { OpenDocument } from '@/features/document/openDocuments'
import type { BatchFields } from '@/features/document/lines/line'
import { choose } from '@/kit/dialog'
import { waitFor } from '@/kit/toast'
import { checkInventoryInfo, checkInventoryList, CountStatus } from '../stock.api'
import type { CountHead, CountLine } from './count'

const quietly = { hideMsg: true }

async function loadReviewed(warehouse_id: number | ''): Promise<string[]> {
  const { data } = await checkInventoryList({ warehouse_id, status: CountStatus.reviewed, page: 1, limit: 100 }, quietly)
  return data.map((row) => row.check_sn)
}

type Place = { inventory_id?: number; item_sku_id: number } & BatchFields
const isSame = (one: Place, other: Place) =>
  (one.inventory_id && other.inventory_id ? one.inventory_id === other.inventory_id : one.item_sku_id === other.item_sku_id) &&
  Number(one.inventory_batch_id ?? 0) === Number(other.inventory_batch_id ?? 0)

/**
 * Two users may count the same shelf. Once the first count is approved, approving the second would correct the same difference
 * twice. So each count remembers which counts of its warehouse were already approved when it started.
 */
export function useReviewedCounts(doc: OpenDocument<CountHead, CountLine>) {
  async function rememberReviewed(): Promise<void> {
    const { warehouse_id } = doc.head
    doc.setDefaults({ reviewed: undefined })
    const found = warehouse_id && (await loadReviewed(warehouse_id).catch(() => undefined))
    if (found && doc.head.warehouse_id === warehouse_id) doc.setDefaults({ reviewed: found.join() })
  }
  if (doc.head.reviewed === undefined) void rememberReviewed()
  watch(() => doc.head.warehouse_id, rememberReviewed)

  /** Offers to remove goods that were corrected by counts approved since then. Returns false if the user cancels. */
  return async function checkReviewedCounts(): Promise<boolean> {
    const { warehouse_id, warehouse_name, reviewed } = doc.head
    if (reviewed === undefined || !warehouse_name || !doc.goods.length) return true
    const reviewedBefore = reviewed.split(',')
    const loadNewlyReviewed = async () => {
      const all = await loadReviewed(warehouse_id)
      const reviewedSince = all.filter((check_sn) => !reviewedBefore.includes(check_sn))
      const counts = await Promise.all(reviewedSince.map((check_sn) => checkInventoryInfo({ check_sn }, quietly)))
      return { all, booked: counts.flatMap(({ data }) => data.check_item).filter((line) => compare(line.total, line.before_total)) }
    }
    const found = await waitFor(loadNewlyReviewed()).catch(() => undefined)
    if (!found) return true
    const correctedTwice = doc.goods.filter((line) => found.booked.some((other) => isSame(line, other)))
    if (correctedTwice.length) {
      const names = [...new Set(correctedTwice.map((line) => line.item_title))].join('、')
      const removes = await choose({
        message: `以下商品刚由他人盘点并审核，是否从本单移除？\n${names}`,
        confirmText: '移除',
        cancelText: '保留',
      })
      if (removes === undefined) return false
      if (removes) doc.goods = doc.goods.filter((line) => !correctedTwice.includes(line))
    }
    doc.setDefaults({ reviewed: found.all.join() })
    return true
  }
}
