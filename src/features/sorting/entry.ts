import { computed, reactive, shallowRef } from 'vue'
import { add, isZero, quantity, subtract, toNumber, type Quantity } from '@/common/money'
import { onWeight, useScale } from '@/features/bluetooth/scale.store'
import { weighed, type SortingLine } from './sorting'

/** Kilograms by which readings of the same goods differ. */
const UNREST = 0.02

/**
 * What is being entered for a line: typed, or what lies on the scale and what was weighed before. It lives beside the line,
 * whose fields the server writes over.
 */
export function useEntry() {
  const scale = useScale()
  const line = shallowRef<SortingLine>()
  const typed = shallowRef<Quantity>()
  /** The weighings added so far, in base units. */
  const added = shallowRef<Quantity[]>([])
  /** A reading that counts no more: its goods have been added, and still lie there. */
  const counted = shallowRef<Quantity>()
  onWeight((weight) => {
    if (counted.value !== undefined && Math.abs(toNumber(subtract(weight, counted.value))) > UNREST) counted.value = undefined
  })

  const isWeighing = computed(() => Boolean(scale.device) && typed.value === undefined)
  const reading = computed(() =>
    isWeighing.value && counted.value === undefined && line.value ? weighed(scale.weight, line.value) : quantity(0),
  )

  return reactive({
    line,
    isWeighing,
    added,
    /** In base units; nothing while nobody has said anything. */
    total: computed(() => typed.value ?? (isWeighing.value || added.value.length ? add(...added.value, reading.value) : undefined)),
    begin(next?: SortingLine) {
      line.value = next
      typed.value = undefined
      added.value = []
      counted.value = undefined
    },
    type: (total: Quantity) => void (typed.value = total),
    /** The goods on the scale are done with. */
    count: () => void (counted.value = scale.weight),
    /** Keeps the weighing, for a line whose goods don't fit on the scale together. */
    add() {
      if (isZero(reading.value)) return
      added.value = [...added.value, reading.value]
      counted.value = scale.weight
    },
  })
}

export type Entry = ReturnType<typeof useEntry>
