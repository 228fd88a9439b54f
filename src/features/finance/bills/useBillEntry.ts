import { getCurrentDate } from '@/common/dates'
import { plain } from '@/common/money'
import { confirm } from '@/kit/dialog'
import { usePage, type Query } from '@/kit/pages'
import { toast } from '@/kit/toast'
import { useRecord } from '@/ui/record'
import { defaultPayment, noPayment } from '../payment'
import { owedFor, type BillForm, type Owed, type OwedSide, type Partner } from './owed'

const blank = (): BillForm => ({ docs: [], payment: noPayment(), money: '', discount: '', date: '', image: [], remark: '' })

/**
 * The bill under entry. Opened with a partner's id it begins with him, opened with a period too with all that he has
 * open in it.
 */
export function useBillEntry(side: OwedSide) {
  const page = usePage<Query>()
  const [from] = side.time.range

  async function openDocs(id: number): Promise<Owed[]> {
    const { start, end, start_time, end_time, time_type, warehouse_id } = page.query
    const { data } = await side.docs({ [side.key]: id, start, end, start_time, end_time, time_type, warehouse_id, ...side.asks, limit: 9999 })
    return data.list
  }

  const record = useRecord<BillForm>(side.kind, {
    isNew: true,
    does: side.does,
    async load() {
      const id = Number(page.query[side.key])
      const isPreset = Boolean(id && page.query[from])
      const [payment, partner, docs] = await Promise.all([defaultPayment(), id ? side.find(id) : undefined, isPreset ? openDocs(id) : []])
      return { ...blank(), payment, partner, docs, ...(isPreset && { money: plain(owedFor(docs)), date: getCurrentDate(2) }) }
    },
    check: side.problem,
    save: side.send,
  })

  /** What was entered is the partner's: another one starts afresh. */
  const mayChange = async () => !record.value?.partner || confirm({ title: '警告', message: `更换${side.partner}会清除当前\n页面数据,是否继续?` })

  function take(partner?: Partner): void {
    const held = record.value?.partner
    if (partner && partner.id === held?.id) return
    record.fill(held ? { ...blank(), partner } : { partner })
  }

  const pickDocs = page.picks<Owed[]>('docs', (docs) => record.fill({ docs }))

  return {
    record,
    take,
    change: async (partner?: Partner) => (await mayChange()) && take(partner),
    /** Opens the full list of partners. */
    pick: async (open: () => unknown) => (await mayChange()) && page.isTop && open(),
    chooseDocs(writeOffMoney: string): void {
      const { partner, docs } = record.value!
      if (!partner) return toast(`请先选择${side.partner}`)
      void pickDocs(side.source, { [side.key]: partner.id, writeOffMoney, docs })
    },
  }
}
