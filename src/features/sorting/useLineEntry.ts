import { computed, reactive, shallowRef } from 'vue'
import { add, compare, isZero, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import { useScale } from '@/features/bluetooth/scale.store'
import { useSortingStore } from './sorting.store'
import { fromAssist, goesOnScale, weighed, type SortingLine } from './sorting'

export const ALREADY_COUNTED = '上次称完后秤没有清空，请全部取下，再放上要称的商品！'

/**
 * The quantity that is being entered for a line: typed, or weighed in one or several weighings. It is kept apart from the line,
 * because refreshing the list overwrites the line's fields.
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
  /**
   * The weight on the scale in base units. `undefined`: the line isn't weighed, or the user works without a scale. While the
   * user's scale is disconnected it is still a number, so that the ordered quantity isn't taken for a weighed one.
   */
  const reading = computed(() => (isWeighed.value && scale.isInUse ? weighed(scale.uncounted, line.value!) : undefined))

  /** In base units. `undefined`: nothing was typed, and the line isn't being weighed. An empty scale gives 0. */
  const total = computed(
    () => typed.value ?? (reading.value !== undefined || added.value.length ? add(...added.value, reading.value) : undefined),
  )

  const isWeighing = computed(() => Boolean(scale.device) && reading.value !== undefined && typed.value === undefined)

  function enterTotal(value: Quantity): void {
    // Focusing the field reports the quantity that it already shows. Only a new quantity means that the user goes on without the scale.
    if (isWeighed.value && !scale.device && !isZero(value) && compare(value, total.value)) scale.isInUse = false
    typed.value = value
  }

  return reactive({
    line,
    isWeighing,
    /** The scale wasn't emptied after the last weighing, so the weight of the next goods is unknown. */
    isAlreadyCounted: computed(() => isWeighing.value && scale.spent !== undefined),
    /**
     * The scale is disconnected and shows no weight. The line can't be sorted then, because some of its goods may not have been
     * weighed.
     */
    isScaleMissing: computed(() => typed.value === undefined && !scale.device && reading.value !== undefined && isZero(reading.value)),
    added,
    total,
    /** The quantity in the auxiliary unit, if it was typed. */
    count,
    reset(next?: SortingLine) {
      line.value = next
      typed.value = undefined
      count.value = undefined
    },
    enterTotal,
    /**
     * Sets the number of boxes. If the line was ordered in boxes, their weight stays as it is. If it was ordered by weight, the
     * weight is computed from the usual weight of a box.
     */
    enterCount(value: Quantity) {
      if (line.value!.type_unit === AUXILIARY_UNIT) count.value = value
      else enterTotal(fromAssist(value, line.value!))
    },
    /** Fixes the quantity while it is being sent, because its goods may leave the scale meanwhile. It also stays if the request fails. */
    freeze: (value: Quantity) => void (typed.value = value),
    /** Lets the scale count again, unless the goods have left it or the quantity was typed. */
    unfreeze() {
      const frozen = typed.value
      typed.value = undefined
      if (frozen !== undefined && compare(total.value, frozen)) typed.value = frozen
    },
    /** Adds the current reading to the weighings of the line, for goods that don't fit on the scale all at once. */
    add() {
      if (!reading.value || isZero(reading.value)) return
      const { order_item_id, item_sku_id } = line.value!
      sorting.added = { order_item_id, item_sku_id, weighings: [...added.value, reading.value] }
      scale.markCounted()
    },
  })
}

export type LineEntry = ReturnType<typeof useLineEntry>
