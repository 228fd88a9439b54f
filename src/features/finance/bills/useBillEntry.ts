import { markRaw } from 'vue'
import { now } from '@/common/dates'
import { compare, isZero, money, plain, subtract, yuan } from '@/common/money'
import { confirm } from '@/kit/dialog'
import { usePage, type Query } from '@/kit/pages'
import { unlessDone, type Reply } from '@/kit/request'
import { toast } from '@/kit/toast'
import { useRecord } from '@/ui/record'
import { defaultPayment, noPayment } from '../payment'
import { settledAmount, unpaidTotal, type BillForm, type OwedDocument, type OwedSide, type Partner } from './owed'

const blank = (): BillForm => ({ docs: [], payment: noPayment(), money: '', discount: '', date: '', image: [], remark: '' })

/**
 * The bill being entered. If the page is opened with the id of a customer or supplier, they are filled in. If it is opened with
 * a period, too, all their unpaid documents of that period are added.
 */
export function useBillEntry(side: OwedSide) {
  const page = usePage()
  const { start, end, start_time, end_time, time_type, warehouse_id } = page.query
  const isPreset = Boolean(page.query[side.key] && (start || start_time))

  const loadUnpaid = async (id: number, period = {}) =>
    (await side.docs({ [side.key]: id, ...period, ...side.unpaidQuery, limit: 9999 })).data.list

  const record = useRecord<BillForm>(side.kind, {
    isNew: true,
    actionName: side.actionName,
    async load() {
      const id = Number(page.query[side.key])
      const [payment, partner, docs] = await Promise.all([
        defaultPayment(),
        id ? side.find(id) : undefined,
        isPreset ? loadUnpaid(id, { start, end, start_time, end_time, time_type, warehouse_id }).catch(() => []) : [],
      ])
      return {
        ...blank(),
        payment,
        partner,
        docs: markRaw(docs),
        ...(docs.length && { money: plain(unpaidTotal(docs)) }),
      }
    },
    check: side.problem,
    question,
    save,
  })

  /** Loads the chosen documents again, and leaves out those that a colleague has settled meanwhile. */
  async function reloadDocs({ partner, docs }: BillForm): Promise<OwedDocument[]> {
    if (!partner || !docs.length) return docs
    const open = new Map((await loadUnpaid(partner.id)).map((doc) => [doc.id, doc]))
    return docs.flatMap(({ id }) => open.get(id) ?? [])
  }

  const reloadDebt = (form: BillForm) => Promise.all([reloadDocs(form), side.find(form.partner!.id)])

  /**
   * Asks the user to confirm if the unpaid amount has changed, because a colleague may have recorded the same money. Doesn't ask if
   * the bill now exceeds the unpaid amount, because the server refuses it anyway.
   */
  async function question(form: BillForm): Promise<string | undefined> {
    if (!form.partner) return
    if (!form.docs.length) {
      // Servers may leave the balance out.
      if (isZero(form.partner.owes)) return
      const partner = await side.find(form.partner.id)
      if (compare(partner.owes ?? form.partner.owes, form.partner.owes) === 0) return
      record.fill({ partner })
      return `${side.owes.slice(0, -1)}已变为${yuan(partner.owes)}元，确定继续${side.actionName}吗？`
    }
    const [docs, partner] = await reloadDebt(form)
    const left = unpaidTotal(docs)
    if (compare(left, unpaidTotal(form.docs)) === 0 || compare(settledAmount(form), left) > 0) return
    record.fill({ docs: markRaw(docs), partner })
    return `关联源单的待付金额已变为${yuan(left)}元，确定继续${side.actionName}吗？`
  }

  function save(form: BillForm): Promise<Reply> {
    const { docs } = form
    const isBooked = async () => {
      const settled = subtract(unpaidTotal(docs), unpaidTotal(await reloadDocs(form)))
      return !isZero(settled) && compare(settled, settledAmount(form)) === 0
    }
    return side
      .send({ ...form, date: form.date || (isPreset ? now() : '') })
      .catch(unlessDone(isBooked, `${side.actionName}成功`))
      .catch((error) => {
        if (form.partner) void removeSettled(form)
        throw error
      })
  }

  /** Removes what a colleague has settled meanwhile, both documents and money, so that the same money isn't recorded twice. */
  async function removeSettled(form: BillForm): Promise<void> {
    const chosen = form.docs
    const before = unpaidTotal(chosen)
    const [docs, partner] = await reloadDebt(form)
    // The user has already chosen others, which are checked before the next try.
    if (form.docs !== chosen) return
    const left = unpaidTotal(docs)
    const rest = subtract(left, money(form.discount))
    const isTooMuch = compare(left, before) < 0 && compare(settledAmount(form), left) > 0
    record.fill({ docs: markRaw(docs), partner, ...(isTooMuch && { money: compare(rest, 0) > 0 ? plain(rest) : '' }) })
  }

  /** Asks before another customer or supplier is chosen, as that clears the form. */
  const confirmChange = async () =>
    !record.value?.partner || confirm({ title: '警告', message: `更换${side.partner}会清除当前\n页面数据,是否继续?` })

  function setPartner(partner?: Partner): void {
    const current = record.value?.partner
    if (partner && partner.id === current?.id) return
    record.fill(current ? { ...blank(), partner } : { partner })
  }

  /** Replaces the documents. There may be a thousand, so Vue only tracks the list as a whole (`markRaw`). */
  const setDocs = (docs: OwedDocument[]) => record.fill({ docs: markRaw(docs) })
  const pickDocs = page.onPick<OwedDocument[]>('docs', setDocs)

  return {
    record,
    isPreset,
    setPartner,
    setDocs,
    changePartner: async (partner?: Partner) => (await confirmChange()) && setPartner(partner),
    /** Opens the full list of partners. */
    pickPartner: async (open: () => unknown) => (await confirmChange()) && page.isTop && open(),
    chooseDocs(writeOffMoney: string): void {
      const { partner, docs } = record.value!
      if (!partner) return toast(`请先选择${side.partner}`)
      void pickDocs(side.source, { [side.key]: partner.id, writeOffMoney, docs } as Query)
    },
  }
}
