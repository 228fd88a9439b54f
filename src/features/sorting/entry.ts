import { computed, reactive, shallowRef, watch } from 'vue'
import { add, compare, isZero, quantity, type Quantity } from '@/common/money'
import { useScale } from '@/features/bluetooth/scale.store'
import { goesOnScale, weighed, type SortingLine } from './sorting'

export const ALREADY_COUNTED = '秤上的商品已计过重，请拿下后重新放上！'

/**
 * What is being entered for a line: typed, or what lies on the scale and what was weighed before. It lives beside the line,
 * whose fields the server writes over.
 */
export function useLineEntry() {
  const scale = useScale()
  const line = shallowRef<SortingLine>()
  const typed = shallowRef<Quantity>()
  /** The weighings added so far, in base units. */
  const added = shallowRef<Quantity[]>([])
  /** Of a scale that has gone away in the midst of the work: its last reading, then 0, so that nothing passes for weighed. */
  const last = shallowRef<Quantity>()
  const reading = computed(() => {
    if (!line.value || !goesOnScale(line.value)) return
    return last.value ?? (scale.device && weighed(scale.uncounted, line.value))
  })
  watch(
    () => scale.isLost,
    (isLost) => (last.value = isLost ? weighed(scale.uncounted, line.value ?? {}) : undefined),
  )

  /** In base units; nothing while nobody has said anything. */
  const total = computed(
    () => typed.value ?? (reading.value !== undefined || added.value.length ? add(...added.value, reading.value) : undefined),
  )

  const isWeighing = computed(() => Boolean(scale.device) && reading.value !== undefined && typed.value === undefined)

  return reactive({
    line,
    isWeighing,
    /** The next goods came before the last ones went: nobody can tell how much of the weight is theirs. */
    isAlreadyCounted: computed(() => isWeighing.value && scale.isSpent),
    added,
    total,
    begin(next?: SortingLine) {
      line.value = next
      typed.value = undefined
      added.value = []
      if (last.value !== undefined) last.value = quantity(0)
    },
    type(value: Quantity) {
      // A field that is only touched says what it said.
      if (!isZero(value) && compare(value, total.value)) last.value = undefined
      typed.value = value
    },
    /** What is being stored stays as it is, also when it doesn't arrive: its goods may leave the scale meanwhile. */
    keep: (value: Quantity) => void (typed.value = value),
    /** Keeps the weighing, for a line whose goods don't fit on the scale together. */
    add() {
      if (!reading.value || isZero(reading.value)) return
      added.value = [...added.value, reading.value]
      scale.spend()
    },
  })
}

export type LineEntry = ReturnType<typeof useLineEntry>
