import { shallowReactive } from 'vue'
import { compare, isZero, plain, roundMoney } from '@/common/money'
import { confirmUnequal, contentOf, type DocumentLine } from '@/features/document/lines/line'
import { questions } from '@/kit/dialog'
import type { usePage } from '@/kit/pages'
import { toast, waiting } from '@/kit/toast'
import { leaveField, offerSave } from '@/ui/leaving'
import { copyOf, type Copy, type Lines } from './entries'

type Page = Pick<ReturnType<typeof usePage>, 'onBack' | 'onUnload'>

/**
 * The lines of a document in the hands of a page above it: picker, scanner, line editor. What is done there is in the
 * draft at once, and in the document (or in the hands beneath) with `handBack`. Left without it, all is as before.
 */
export function takeLines<L extends DocumentLine>(page: Page, copy: Copy<any, L>) {
  const beneath: Lines<L> = copy.hands.at(-1) ?? copy
  const lines: Lines<L> = shallowReactive({ goods: beneath.goods, gifts: beneath.gifts, ...copy.left })
  copy.left = undefined
  copy.hands.push(lines)
  page.onUnload(() => {
    copy.hands.splice(copy.hands.indexOf(lines), 1)
    copy.keep()
  })
  // A count says nothing without the figure that it is held against.
  const figuresOf = (rows: L[]) => (copy.kind.entry.book ? rows.map(({ stock, awaitsBooks }) => [plain(stock), awaitsBooks]) : '')
  const textOf = (rows: L[]) => `${contentOf(rows)}${figuresOf(rows)}`
  const isOther = (list: keyof Lines) => textOf(lines[list]) !== textOf(beneath[list])

  return {
    lines,
    isChanged: () => isOther('goods') || isOther('gifts'),
    change(list: L[], isGift = false): void {
      lines[isGift ? 'gifts' : 'goods'] = list
      copy.keep()
    },
    handBack(): void {
      if (isOther('gifts')) beneath.gifts = copyOf(lines.gifts)
      if (isOther('goods')) beneath.goods = copyOf(lines.goods)
    },
  }
}

/** Whether lines may be saved as they are; the user is told or asked. */
export async function canSave<L extends DocumentLine>(
  { kind }: Copy<any, L>,
  { goods, gifts }: Lines<L>,
  problem?: (lines: L[]) => string | undefined,
): Promise<boolean> {
  // The box that was just left may have raised a question.
  if (questions.value.length) return false
  const { edits, lines } = kind.entry
  const empty = edits.zero ? undefined : [...goods, ...gifts].find((line) => isZero(line.total))
  const text = empty ? `${empty.item_title}的数量必须大于0` : problem?.(goods)
  if (text) {
    toast(text)
    return false
  }
  const unequal = edits.price
    ? goods.filter(
        (line) => line.item_sku_id !== '' && compare(lines.subtotal({ ...line, price: roundMoney(line.price) }), line.total_fee) !== 0,
      )
    : []
  return !unequal.length || confirmUnequal(unequal)
}

/** Leaving asks whether to save, as long as there is something to save, and waits for a save under way. */
export function askToSave(page: Pick<Page, 'onBack'>, isChanged: () => boolean, save: () => unknown, drop?: () => void): void {
  async function offer(): Promise<boolean> {
    const isGivenUp = await offerSave(save)
    if (isGivenUp) drop?.()
    return isGivenUp
  }
  page.onBack(() => {
    leaveField()
    if (questions.value.length || waiting.value) return false
    return isChanged() ? offer() : drop?.()
  })
}
