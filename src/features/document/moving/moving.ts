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
  /** What was left of it when it came: of weighed goods that isn't the usual weight. */
  rest?: Moving
}

/** Both quantities follow the line's own unit. All of it is what the line has in base units: their number in a larger unit is rounded. */
export function moveCount(line: DocumentLine & Pick<MovingLine, 'rest'>, now: Quantity): Moving {
  if (line.rest && compare(now, line.rest.now) === 0) return line.rest
  const isAll = !isZero(now) && !isZero(line.unit_total) && compare(now, line.total) === 0
  return { now, now_base: isAll ? quantity(line.unit_total) : roundTo(multiply(now, baseUnits(line)), 2) }
}

/** A weight leaves the count as it is, unless nothing moves. */
export const moveWeight = (line: Moving, now_base: Quantity): Moving => ({ now: isZero(now_base) ? now_base : line.now, now_base })

/** Starts with what is left of a line. A line that is marked short doesn't move. */
export function toMove<L extends DocumentLine>(line: L, left: Quantity): L & Moving {
  return { ...line, ...moveCount(line, quantity(line.mark_status === 2 ? 0 : left)) }
}

const countOf = (lines: Moving[]) => sum(lines, (line) => line.now)

export interface ChosenWarehouse {
  warehouse_id: number | ''
  name: string
  /** The document names it, and nobody has chosen another. */
  isProposed?: boolean
}

/** What was typed on a page, and the warehouse chosen there: they outlast fetching the lines again, and a restart of the app. */
function pageEntries<L extends MovingLine, M>(page: number, idOf: (line: L) => unknown) {
  const key = `moving-${page}`
  const kept: { place?: ChosenWarehouse; typed: Record<string, Partial<L>>; more?: M } = {
    typed: {},
    ...readRecord<object>(key, windowStorage),
  }
  const write = () => windowStorage.set(key, JSON.stringify(kept))
  /** A line that has moved since or was marked short begins anew. A batch that is in stock lies in one warehouse. */
  const nameOf = (line: L, warehouse_id?: ChosenWarehouse['warehouse_id']) =>
    JSON.stringify([idOf(line), line.moved, line.mark_status, warehouse_id])

  return {
    place: kept.place,
    more: kept.more,
    isTyped: () => Object.keys(kept.typed).length > 0 || kept.more !== undefined,
    typedIn: (warehouse_id: ChosenWarehouse['warehouse_id'], line: L): Partial<L> => ({
      ...kept.typed[nameOf(line)],
      ...kept.typed[nameOf(line, warehouse_id)],
    }),
    keep(warehouse_id: ChosenWarehouse['warehouse_id'], line: L, fields: Partial<L>) {
      if ('inventory_batch_id' in fields) delete kept.typed[nameOf(line, warehouse_id)]
      const name = nameOf(line, fields.inventory_batch_id ? warehouse_id : undefined)
      kept.typed[name] = { ...kept.typed[name], ...fields }
      write()
    },
    stay(place: ChosenWarehouse) {
      kept.place = place
      write()
    },
    keepMore(more?: M) {
      kept.more = more
      write()
    },
    drop() {
      kept.typed = {}
      kept.more = undefined
      write()
    },
    end: () => windowStorage.remove(key),
  }
}

/**
 * The goods of a stored document that have yet to move, and the warehouse that they leave or come to. Both change
 * together, so that what is sent is what stands on the screen.
 */
export function useMoving<L extends MovingLine, M = unknown>(
  load: (warehouse_id: ChosenWarehouse['warehouse_id']) => Promise<L[]>,
  {
    right,
    idOf,
    follow,
    over = (line, typed) => ({ ...line, ...typed }),
    hasMoved,
  }: {
    /** What it takes to move them: others see what there is. */
    right: Rights
    /** What tells a line from all others. What was typed goes with whatever stands in it. */
    idOf: (line: L) => unknown
    /** What a line's new quantity changes besides. */
    follow?: (line: L) => Partial<L>
    /** Lays what was typed over a line that has come anew. */
    over?: (line: L, typed: Partial<L>) => L
    /**
     * Tells from the lines as they are now whether goods have moved that were sent without an answer. Left out, as many
     * are missing as were sent: that holds where no more can move than was ordered.
     */
    hasMoved?: (found: L[]) => boolean
  },
) {
  const page = usePage()
  const entries = pageEntries<L, M>(page.key, idOf)
  const warehouse = shallowRef<ChosenWarehouse>(entries.place ?? { warehouse_id: '', name: '' })
  /** The one whose lines are here or on their way. */
  const chosen = shallowRef(warehouse.value)
  const lines = ref([]) as Ref<L[]>
  const more = shallowRef(entries.more)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const sending = ref(false)
  /** What could move when the lines came. */
  let left = quantity(0)
  let turn = 0
  /** Waits until the server can be reached again, or the page is gone. */
  let onFound: ((isThere: boolean) => void) | undefined
  onScopeDispose(() => {
    turn++
    onFound?.(false)
  })

  page.onUnload(entries.end)
  page.onBack(() => {
    leaveField()
    return !entries.isTyped() || confirmLeaving('填写的内容还没有保存')
  })

  function drop(): void {
    entries.drop()
    more.value = undefined
  }

  async function show(place: ChosenWarehouse): Promise<void> {
    const mine = ++turn
    state.value = 'loading'
    chosen.value = place
    entries.stay(place)
    try {
      const found = await load(place.warehouse_id)
      if (mine !== turn) return
      left = countOf(found)
      lines.value = found.map((line) => over({ ...line, rest: pick(['now', 'now_base'], line) }, entries.typedIn(place.warehouse_id, line)))
      state.value = 'ready'
      onFound?.(true)
    } catch (error) {
      if (mine !== turn) return
      lines.value = []
      state.value = 'failed'
      if (!(error instanceof RequestFailure)) throw error
    }
    warehouse.value = place
  }

  /** A warehouse's lines as the server has them, however long it can't be reached; nothing once the page is gone. */
  async function look(warehouse_id: ChosenWarehouse['warehouse_id']): Promise<L[] | undefined> {
    try {
      return await load(warehouse_id)
    } catch (error) {
      if (!(error instanceof RequestFailure)) throw error
      state.value = 'failed'
      if (await new Promise<boolean>((resolve) => (onFound = resolve))) return look(warehouse_id)
    }
  }

  /** Moves the goods, once. True when they have moved. A refusal leaves what was typed; a colleague may have been faster. */
  async function move(send: (lines: L[], warehouse_id: ChosenWarehouse['warehouse_id']) => Promise<Reply | undefined>): Promise<boolean> {
    if (sending.value || state.value !== 'ready' || !mayDo(right)) return false
    sending.value = true
    // With nothing left there, the page may have gone on to the next warehouse by the time that it is asked for.
    const { warehouse_id } = warehouse.value
    const sent = countOf(lines.value)
    const rest = subtract(left, sent)
    // A second try would move what was meant to stay.
    const isDone = async () => {
      const found = await look(warehouse_id)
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
    /** Nothing is on its way, and something can move. */
    isReady: computed(() => state.value === 'ready' && lines.value.some((line) => line.mark_status !== 2)),
    /** What the user does to a line. */
    change(line: L, given: Partial<L>) {
      const fields = follow && 'now' in given ? { ...given, ...follow({ ...line, ...given }) } : given
      entries.keep(warehouse.value.warehouse_id, line, fields)
      Object.assign(line, fields)
    },
    /** What is entered beside the lines: it stays and goes with what is typed in them. */
    more,
    setMore(given?: M) {
      entries.keepMore((more.value = given))
    },
    drop,
    show,
    reload: () => show(warehouse.value),
    move,
  })
}
