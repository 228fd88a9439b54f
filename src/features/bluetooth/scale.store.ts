import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { add, compare, divide, quantity, type Quantity } from '@/common/money'
import { toast } from '@/kit/toast'
import { deviceLink } from './deviceLink'

/** Kilograms by which an empty scale may be off, and that wet goods leave on it at most. */
const UNREST = quantity(0.02)
const RESIDUE = quantity(0.1)

/** The app's Bluetooth scale. `weight` is its last reading in kilograms. */
export const useScale = defineStore('scale', () => {
  const weight = shallowRef(quantity(0))
  /** The reading whose goods have been counted and still lie there. */
  const spent = shallowRef<Quantity>()
  /** What the scale shows without goods. Each load may leave some more. */
  let residue = RESIDUE
  const isEmpty = () => compare(weight.value, add(residue, UNREST)) <= 0

  function take(reading: Quantity): void {
    weight.value = reading
    const isLoaded = compare(reading, 0) < 0 || compare(reading, add(RESIDUE, RESIDUE)) > 0
    if (isLoaded) residue = RESIDUE
    else if (compare(reading, residue) < 0) residue = reading
    if (spent.value !== undefined && (isEmpty() || compare(reading, divide(spent.value, 2)) < 0)) spent.value = undefined
  }

  const link = deviceLink({
    key: 'scaleSetting',
    name: '称重',
    suits: ({ notifies }) => notifies,
    choose: (channels) => channels.at(-1)!,
    opened: (connection, device) => {
      weight.value = quantity(0)
      return (
        connection
          .listen(device, (bytes) => take(readWeight(bytes)))
          // It stays connected, so that another characteristic can be chosen.
          .catch(() => toast('获取特征值失败'))
      )
    },
  })
  return {
    ...link,
    weight,
    /** The kilograms that still count: a lifted basket takes nothing off, and no goods count twice. */
    uncounted: computed(() => (spent.value === undefined && compare(weight.value, 0) > 0 ? weight.value : quantity(0))),
    isSpent: computed(() => spent.value !== undefined),
    /** What lies on the scale has been counted. Answers how to take that back, as long as it lies there. */
    spend(): () => void {
      const before = spent.value
      if (!isEmpty()) spent.value = weight.value
      return () => void (spent.value &&= before)
    },
    /** What lies on the scale counts again. */
    renew: () => void (spent.value = undefined),
  }
})

/** A scale sends the weight as text. What isn't a number as a whole reads 0. */
export function readWeight(bytes: Uint8Array): Quantity {
  const text = String.fromCharCode(...bytes).trim()
  return quantity(/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text) ? Number(text) : 0)
}
