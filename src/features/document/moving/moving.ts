import { computed, onScopeDispose, reactive, ref, shallowRef, type Ref } from 'vue'
import { compare, isZero, multiply, quantity, roundTo, subtract, sum, type Quantity } from '@/common/money'
import { baseUnits } from '@/common/units'
import { isWeighed, type DocumentLine } from '@/features/document/lines/line'
import { usePage } from '@/kit/pages'
import { RequestFailure, unlessDone, type Reply } from '@/kit/request'
import { toast } from '@/kit/toast'

/** What of a stored document's line is to move, beside what was ordered. */
export interface Moving {
  /** in the line's unit */
  now: Quantity
  /** the same in base units; goods in an auxiliary unit are weighed */
  now_base: Quantity
}

export interface MovingLine extends DocumentLine, Moving {
  /** has moved already */
  moved?: Quantity
  /** more than this doesn't move */
  most?: number
}

/** Both quantities follow the line's own unit. */
export const moveCount = (line: DocumentLine, now: Quantity): Moving => ({ now, now_base: roundTo(multiply(now, baseUnits(line)), 2) })

/** A weight leaves the count as it is, unless nothing moves. */
export const moveWeight = (line: Moving, now_base: Quantity): Moving => ({ now: isZero(now_base) ? now_base : line.now, now_base })

/** Starts with what is left of a line. A line that is marked short doesn't move. */
export function toMove<L extends DocumentLine>(line: L, left: Quantity): L & Moving {
  const now = quantity(line.mark_status === 2 ? 0 : left)
  const isWhole = !isZero(now) && isWeighed(line) && compare(now, line.total) === 0
  return { ...line, ...moveCount(line, now), ...(isWhole && { now_base: quantity(line.unit_total) }) }
}

const countOf = (lines: Moving[]) => sum(lines, (line) => line.now)

export interface Place {
  warehouse_id: number | ''
  name: string
}

/** Quantities and batches that were typed on a page: they outlast fetching the lines again, and a restart of the app. */
function typedFields<L extends MovingLine>({ key }: Pick<ReturnType<typeof usePage>, 'key'>) {
  const place = `moving-${key}`
  let typed = JSON.parse(sessionStorage.getItem(place) ?? '{}') as Record<string, object>
  /** A line that has moved since, or was marked short, begins anew. */
  const nameOf = (warehouse_id: Place['warehouse_id'], { item_sku_id, type_unit, is_gift, is_bargain, total, moved, mark_status }: L) =>
    JSON.stringify([warehouse_id, item_sku_id, type_unit, is_gift, is_bargain, total, moved, mark_status])
  return {
    over: (warehouse_id: Place['warehouse_id'], line: L): L => ({ ...line, ...typed[nameOf(warehouse_id, line)] }),
    keep(warehouse_id: Place['warehouse_id'], line: L, fields: Partial<L>) {
      const name = nameOf(warehouse_id, line)
      typed[name] = { ...typed[name], ...fields }
      sessionStorage.setItem(place, JSON.stringify(typed))
    },
    drop() {
      typed = {}
      sessionStorage.removeItem(place)
    },
  }
}

/**
 * The goods of a stored document that have yet to move, and the warehouse that they leave or come to. Both change
 * together, so that what is sent is what stands on the screen. `follow` gives what a line's new quantity changes besides.
 */
export function useMoving<L extends MovingLine>(
  load: (warehouse_id: Place['warehouse_id']) => Promise<L[]>,
  follow?: (line: L) => Partial<L>,
) {
  const warehouse = shallowRef<Place>({ warehouse_id: '', name: '' })
  const lines = ref([]) as Ref<L[]>
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const sending = ref(false)
  const page = usePage()
  const typed = typedFields<L>(page)
  page.onUnload(typed.drop)
  /** What could move when the lines came. */
  let left = quantity(0)
  let turn = 0
  onScopeDispose(() => turn++)

  async function show(place: Place): Promise<void> {
    const mine = ++turn
    state.value = 'loading'
    try {
      const found = await load(place.warehouse_id)
      if (mine !== turn) return
      left = countOf(found)
      lines.value = found.map((line) => typed.over(place.warehouse_id, line))
      state.value = 'ready'
    } catch (error) {
      if (mine !== turn) return
      lines.value = []
      state.value = 'failed'
      if (!(error instanceof RequestFailure)) throw error
    }
    warehouse.value = place
  }

  /** Moves the goods, once. True when they have moved. A refusal leaves what was typed; a colleague may have been faster. */
  async function move(send: (lines: L[], warehouse_id: Place['warehouse_id']) => Promise<Reply | undefined>): Promise<boolean> {
    if (sending.value || state.value !== 'ready') return false
    sending.value = true
    const { warehouse_id } = warehouse.value
    const sent = countOf(lines.value)
    const rest = subtract(left, sent)
    // A second try would move what was meant to stay.
    const hasMoved = async () => !isZero(sent) && compare(countOf(await load(warehouse_id)), rest) === 0
    try {
      const reply = await send(lines.value, warehouse_id).catch(unlessDone(hasMoved, '操作成功'))
      if (!reply) return false
      typed.drop()
      toast(reply.msg)
      return true
    } catch (error) {
      void show(warehouse.value)
      throw error
    } finally {
      sending.value = false
    }
  }

  return reactive({
    warehouse,
    lines,
    state,
    sending,
    /** Nothing is on its way, and something can move. */
    isReady: computed(() => state.value === 'ready' && lines.value.some((line) => line.mark_status !== 2)),
    /** What the user does to a line. */
    change(line: L, given: Partial<L>) {
      const fields = follow && 'now' in given ? { ...given, ...follow({ ...line, ...given }) } : given
      typed.keep(warehouse.value.warehouse_id, line, fields)
      Object.assign(line, fields)
    },
    show,
    reload: () => show(warehouse.value),
    move,
  })
}
