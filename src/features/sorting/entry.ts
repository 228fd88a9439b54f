import { computed, reactive, shallowRef } from 'vue'
import { add, compare, isZero, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import { useScale } from '@/features/bluetooth/scale.store'
import { useSortingStore } from './sorting.store'
import { fromAssist, goesOnScale, weighed, type SortingLine } from './sorting'

export const ALREADY_COUNTED = '上次称完后秤没有清空，请全部取下，再放上要称的商品！'

/**
 * What is being entered for a line: typed, or what lies on the scale and what was weighed before. It lives beside the line,
 * whose fields the server writes over.
 */
export function useLineEntry() {
  const scale = useScale()
  const sorting = useSortingStore()
  const line = shallowRef<SortingLine>()
  const typed = shallowRef<Quantity>()
  const count = shallowRef<Quantity>()
  /** The weighings added so far, in base units. */
  const added = computed(() => (line.value && sorting.added?.order_item_id === line.value.order_item_id ? sorting.added.weighings : []))
  const isWeighed = computed(() => Boolean(line.value) && goesOnScale(line.value!))
  /** Who weighs has weighed nothing while his scale is gone. */
  const reading = computed(() => (isWeighed.value && scale.isInUse ? weighed(scale.uncounted, line.value!) : undefined))

  /** In base units; nothing while nobody has said anything. */
  const total = computed(
    () => typed.value ?? (reading.value !== undefined || added.value.length ? add(...added.value, reading.value) : undefined),
  )

  const isWeighing = computed(() => Boolean(scale.device) && reading.value !== undefined && typed.value === undefined)

  function type(value: Quantity): void {
    // A field that is only touched says what it said.
    if (isWeighed.value && !scale.device && !isZero(value) && compare(value, total.value)) scale.isInUse = false
    typed.value = value
  }

  return reactive({
    line,
    isWeighing,
    /** The next goods came before the last ones went: nobody can tell how much of the weight is theirs. */
    isAlreadyCounted: computed(() => isWeighing.value && scale.spent !== undefined),
    /** Nothing is known of what lies on a scale that is gone: it may be the rest of what was added up. */
    lacksScale: computed(() => typed.value === undefined && !scale.device && reading.value !== undefined && isZero(reading.value)),
    added,
    total,
    /** How many there are of the auxiliary unit, once that was typed. */
    count,
    begin(next?: SortingLine) {
      line.value = next
      typed.value = undefined
      count.value = undefined
    },
    type,
    /** Two boxes are two, whatever they weigh. Goods that were ordered by weight are boxes only by their usual one. */
    typeCount(value: Quantity) {
      if (line.value!.type_unit === AUXILIARY_UNIT) count.value = value
      else type(fromAssist(value, line.value!))
    },
    /** What is being stored stays as it is, also when it doesn't arrive: its goods may leave the scale meanwhile. */
    keep: (value: Quantity) => void (typed.value = value),
    /** Keeps the weighing, for a line whose goods don't fit on the scale together. */
    add() {
      if (!reading.value || isZero(reading.value)) return
      const { order_item_id, item_sku_id } = line.value!
      sorting.added = { order_item_id, item_sku_id, weighings: [...added.value, reading.value] }
      scale.spend()
    },
  })
}

export type LineEntry = ReturnType<typeof useLineEntry>
