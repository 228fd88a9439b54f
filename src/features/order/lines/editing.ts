import { shallowReactive, shallowRef } from 'vue'
import { compare, isZero, plain, roundMoney } from '@/common/money'
import { confirmUnequal } from '@/features/lines/line'
import { choose, confirm, questions } from '@/kit/dialog'
import type { usePage } from '@/kit/pages'
import { toast, waiting } from '@/kit/toast'
import { orderLines, type OrderLine } from '../order'

/** Lines to change in place: a change redraws its own line only. */
const editable = (lines: OrderLine[]): OrderLine[] => lines.map((line) => shallowReactive({ ...line }))

/** The goods and gifts of an order under the hands of an editor. */
export function useEditedLines() {
  const goods = shallowRef<OrderLine[]>([])
  const gifts = shallowRef<OrderLine[]>([])
  const content = () => contentOf([...goods.value, ...gifts.value])
  let saved = content()

  return {
    goods,
    gifts,
    take(lines: { goods?: OrderLine[]; gifts?: OrderLine[] }): void {
      goods.value = editable(lines.goods ?? [])
      gifts.value = editable(lines.gifts ?? [])
    },
    /** From here on, what differs is a change. */
    begin: () => (saved = content()),
    isChanged: () => content() !== saved,
    remove(line: OrderLine): void {
      for (const list of [goods, gifts]) list.value = list.value.filter((other) => other !== line)
    },
  }
}

/** What a user can change of lines, to tell whether he has. */
export const contentOf = (lines: Iterable<OrderLine>): string =>
  JSON.stringify(
    Array.from(lines, (line) => [
      line.item_sku_id,
      line.type_unit,
      line.is_bargain,
      ...[line.total, line.unit_total, line.price, line.total_fee].map(plain),
      line.remark,
      line.field_list,
    ]),
  )

/** Lines whose subtotal isn't exactly what quantity and price come to. */
const unequalLines = (lines: OrderLine[]): OrderLine[] =>
  lines.filter((line) => line.item_sku_id !== '' && compare(orderLines.product({ ...line, price: roundMoney(line.price) }), line.total_fee) !== 0)

/** Whether lines may be saved as they are; the user is told or asked. */
export async function canSave(goods: OrderLine[], gifts: OrderLine[]): Promise<boolean> {
  // The box that was just left may have raised a question.
  if (questions.value.length) return false
  const empty = [...goods, ...gifts].find((line) => isZero(line.total))
  if (empty) toast(`${empty.item_title}的数量必须大于0`)
  const unequal = unequalLines(goods)
  return !empty && (!unequal.length || confirmUnequal(unequal))
}

/** Leaving asks whether to save, as long as there is something to save, and waits for a save under way. */
export function askToSave(page: Pick<ReturnType<typeof usePage>, 'onBack'>, isChanged: () => boolean, save: () => unknown): void {
  page.onBack(async () => {
    // A quantity counts once its box is left, and may raise a question of its own.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    if (questions.value.length || waiting.value) return false
    if (!isChanged()) return
    const wanted = await choose({ message: '数据发生变化,是否保存？', confirmText: '保存', cancelText: '不保存' })
    if (wanted) await save()
    return wanted === false
  })
}

/** Names goods that the server no longer offers, once they have left the order. */
export function tellGone(gone: OrderLine[]): void {
  const names = gone.map((line) => [line.item_title, line.sku_name].filter((name) => name && name !== '无').join(' '))
  void confirm({ title: '提示', message: `以下商品已不能订购，已从订单中移除：\n${names.join('\n')}`, noCancel: true })
}
