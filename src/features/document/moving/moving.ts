import { computed, onScopeDispose, reactive, ref, shallowRef, type Ref } from 'vue'
import { compare, isZero, multiply, quantity, roundTo, subtract, sum, type Quantity } from '@/common/money'
import { pick } from '@/common/pick'
import { baseUnits } from '@/common/units'
import type { DocumentLine } from '@/features/document/lines/line'
import { hasAny, mayDo, type Rights } from '@/features/session/rights'
import { usePage } from '@/kit/pages'
import { RequestFailure, unlessDone, type Reply } from '@/kit/request'
import { readRecord, windowStorage } from '@/kit/storage'
import { toast } from '@/kit/toast'
import { confirmLeaving, leaveField } from '@/ui/leaving'

/** How much of a line goes in or out now. The ordered quantity stays in `total`. */
export interface MovingQuantity {
  /** in the line's unit */
  now: Quantity
  /** the same in base units; for goods in an auxiliary unit the weight */
  now_base: Quantity
}

export interface MovingLine extends DocumentLine, MovingQuantity {
  /** quantity that has already moved */
  moved?: Quantity
  /** maximum that can move */
  most?: number
  /** What was left to move when the line was loaded. Kept because the weight of weighed goods can't be calculated from their count. */
  rest?: MovingQuantity
}

/**
 * Returns both quantities for a count in the line's unit. If the whole line moves, `now_base` is the line's `unit_total`: a count
 * in a larger unit may be rounded, so it can't be converted back exactly.
 */
export function moveCount(line: DocumentLine & Pick<MovingLine, 'rest'>, now: Quantity): MovingQuantity {
  if (line.rest && compare(now, line.rest.now) === 0) return line.rest
  const isAll = !isZero(now) && !isZero(line.unit_total) && compare(now, line.total) === 0
  return { now, now_base: isAll ? quantity(line.unit_total) : roundTo(multiply(now, baseUnits(line)), 2) }
}

/** Returns both quantities for a new weight. The count stays as it is, but weight 0 sets it to 0. */
export const moveWeight = (line: MovingQuantity, now_base: Quantity): MovingQuantity => ({
  now: isZero(now_base) ? now_base : line.now,
  now_base,
})

/** Adds the quantities to move: at first all that is left, or 0 if the line is marked as out of stock. */
export function toMove<L extends DocumentLine>(line: L, left: Quantity): L & MovingQuantity {
  return { ...line, ...moveCount(line, quantity(line.mark_status === 2 ? 0 : left)) }
}

export interface ChosenWarehouse {
  warehouse_id: number | ''
  name: string
  /** It comes from the document; the user hasn't chosen one. */
  isProposed?: boolean
}

/** Stores the user's input on a page and the chosen warehouse, so that they survive reloading the lines or the app. */
function savedInput<L extends MovingLine, M>(page: number, idOf: (line: L) => unknown) {
  const key = `moving-${page}`
  const kept: { place?: ChosenWarehouse; typed: Record<string, Partial<L>>; more?: M } = {
    typed: {},
    ...readRecord<object>(key, windowStorage),
  }
  const write = () => windowStorage.set(key, JSON.stringify(kept))
  /**
   * Key of a line's input. It contains `moved` and `mark_status`: the input no longer applies once goods have moved or the line was
   * marked as out of stock. The warehouse is part of it only if the input names an existing batch, which is in one warehouse.
   */
  const keyOf = (line: L, warehouse_id?: ChosenWarehouse['warehouse_id']) =>
    JSON.stringify([idOf(line), line.moved, line.mark_status, warehouse_id])

  return {
    place: kept.place,
    more: kept.more,
    hasInput: () => Object.keys(kept.typed).length > 0 || kept.more !== undefined,
    inputFor: (warehouse_id: ChosenWarehouse['warehouse_id'], line: L): Partial<L> => ({
      ...kept.typed[keyOf(line)],
      ...kept.typed[keyOf(line, warehouse_id)],
    }),
    saveLine(warehouse_id: ChosenWarehouse['warehouse_id'], line: L, fields: Partial<L>) {
      if ('inventory_batch_id' in fields) delete kept.typed[keyOf(line, warehouse_id)]
      const name = keyOf(line, fields.inventory_batch_id ? warehouse_id : undefined)
      kept.typed[name] = { ...kept.typed[name], ...fields }
      write()
    },
    saveWarehouse(place: ChosenWarehouse) {
      kept.place = place
      write()
    },
    saveMore(more?: M) {
      kept.more = more
      write()
    },
    clear() {
      kept.typed = {}
      kept.more = undefined
      write()
    },
    remove: () => windowStorage.remove(key),
  }
}

/**
 * The goods of a stored document that still have to go in or out, and the warehouse for that. Both change together, so that the
 * app always sends what the screen shows.
 */
export function useStockMovement<L extends MovingLine, M = unknown>(
  load: (warehouse_id: ChosenWarehouse['warehouse_id']) => Promise<L[]>,
  {
    right,
    idOf,
    totalOf = (line) => line.now,
    dependentFields,
    applyInput = (line, typed) => ({ ...line, ...typed }),
    hasMoved,
  }: {
    /** right needed to move them; users without it can only look */
    right: Rights
    /** Returns values that identify a line. If one of them changes, the user's input for the line is dropped. */
    idOf: (line: L) => unknown
    /** Returns how much of a line is booked. Default: its count. */
    totalOf?: (line: L) => Quantity
    /** Returns further fields that change with a line's quantity, e.g. the subtotal. */
    dependentFields?: (line: L) => Partial<L>
    /** Applies the user's input to a line that was loaded again. */
    applyInput?: (line: L, typed: Partial<L>) => L
    /**
     * Called when a request got no reply: tells from the reloaded lines whether the goods have moved. Default: what is left has
     * become less by what was sent. That works only if no more than the ordered quantity can move.
     */
    hasMoved?: (found: L[]) => boolean
  },
) {
  const page = usePage()
  const input = savedInput<L, M>(page.key, idOf)
  const warehouse = shallowRef<ChosenWarehouse>(input.place ?? { warehouse_id: '', name: '' })
  /** The warehouse whose lines are shown or being loaded. */
  const chosen = shallowRef(warehouse.value)
  const lines = ref([]) as Ref<L[]>
  const more = shallowRef(input.more)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const sending = ref(false)
  const countOf = (found: L[]) => sum(found, totalOf)
  /** Total quantity that was left to move when the lines were loaded. */
  let left = quantity(0)
  let latestLoad = 0
  /** Ends the waiting in `loadWhenReachable`: `true` when the server can be reached again, `false` when the page is closed. */
  let onReachable: ((isReachable: boolean) => void) | undefined
  onScopeDispose(() => {
    latestLoad++
    onReachable?.(false)
  })

  page.onUnload(input.remove)
  page.onBack(() => {
    leaveField()
    return !input.hasInput() || confirmLeaving('填写的内容还没有保存')
  })

  function drop(): void {
    input.clear()
    more.value = undefined
  }

  async function show(place: ChosenWarehouse): Promise<void> {
    const thisLoad = ++latestLoad
    state.value = 'loading'
    chosen.value = place
    input.saveWarehouse(place)
    try {
      const found = await load(place.warehouse_id)
      if (thisLoad !== latestLoad) return
      left = countOf(found)
      lines.value = found.map((line) =>
        applyInput({ ...line, rest: pick(['now', 'now_base'], line) }, input.inputFor(place.warehouse_id, line)),
      )
      state.value = 'ready'
      onReachable?.(true)
    } catch (error) {
      if (thisLoad !== latestLoad) return
      lines.value = []
      state.value = 'failed'
      if (!(error instanceof RequestFailure)) throw error
    }
    warehouse.value = place
  }

  /** Loads a warehouse's lines, and waits as long as the server can't be reached. `undefined`: the page was closed. */
  async function loadWhenReachable(warehouse_id: ChosenWarehouse['warehouse_id']): Promise<L[] | undefined> {
    try {
      return await load(warehouse_id)
    } catch (error) {
      if (!(error instanceof RequestFailure)) throw error
      state.value = 'failed'
      if (await new Promise<boolean>((resolve) => (onReachable = resolve))) return loadWhenReachable(warehouse_id)
    }
  }

  /**
   * Sends the goods once. `true`: they have moved. After a failure the user's input is kept and the lines are loaded again, because
   * a colleague may have moved them first.
   */
  async function move(send: (lines: L[], warehouse_id: ChosenWarehouse['warehouse_id']) => Promise<Reply | undefined>): Promise<boolean> {
    if (sending.value || state.value !== 'ready' || !mayDo(right)) return false
    sending.value = true
    // Read before sending: once nothing is left here, the page may show the next warehouse by the time `isDone` runs.
    const { warehouse_id } = warehouse.value
    const sent = countOf(lines.value)
    const rest = subtract(left, sent)
    // If no reply comes, this checks whether the goods have moved. Sending them again could move what was meant to stay.
    const isDone = async () => {
      const found = await loadWhenReachable(warehouse_id)
      return Boolean(found && (hasMoved ? hasMoved(found) : !isZero(sent) && compare(countOf(found), rest) === 0))
    }
    try {
      const reply = await send(lines.value, warehouse_id).catch(unlessDone(isDone, '操作成功'))
      if (!reply) return false
      drop()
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
    chosen,
    lines,
    state,
    sending,
    mayMove: hasAny(right),
    /** The lines are loaded, and at least one of them can move. */
    isReady: computed(() => state.value === 'ready' && lines.value.some((line) => line.mark_status !== 2)),
    /** Applies the user's input to a line, and stores it. */
    change(line: L, given: Partial<L>) {
      const fields = dependentFields && 'now' in given ? { ...given, ...dependentFields({ ...line, ...given }) } : given
      input.saveLine(warehouse.value.warehouse_id, line, fields)
      Object.assign(line, fields)
    },
    /** Input that belongs to no line, e.g. delivery costs. It is stored and dropped together with the input in the lines. */
    more,
    setMore(given?: M) {
      input.saveMore((more.value = given))
    },
    drop,
    show,
    reload: () => show(warehouse.value),
    move,
  })
}
