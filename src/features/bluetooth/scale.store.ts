import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { add, compare, divide, multiply, quantity, type Quantity } from '@/common/money'
import { toast } from '@/kit/toast'
import { deviceLink } from './deviceLink'

/** Kilograms by which an empty scale may be off, and that wet goods leave on it at most. */
const UNREST = quantity(0.02)
const RESIDUE = quantity(0.06)

/**
 * The app's Bluetooth scale. `weight` is its last reading in kilograms. A restart of the app takes the scale away from the
 * phone, but neither the goods from the scale nor the user from his way of working.
 */
export const useScale = defineStore(
  'scale',
  () => {
    const weight = shallowRef(quantity(0))
    /** The user weighs: he has connected a scale, and said by no word since that he goes without. */
    const isInUse = ref(false)
    /** The reading whose goods have been counted and still lie there. */
    const spent = shallowRef<Quantity>()
    /** What the scale shows without goods: each load may leave some more. */
    const residue = shallowRef(quantity(0))
    const isEmpty = computed(() => compare(weight.value, add(residue.value, UNREST)) <= 0)

    function take(reading: Quantity): void {
      // Goods leave something behind, and so does a tared basket that is lifted: how much shows when they are gone.
      if (compare(reading, 0) < 0 || compare(reading, multiply(RESIDUE, 2)) > 0) residue.value = RESIDUE
      else if (compare(reading, residue.value) < 0) residue.value = reading
      weight.value = reading
      if (spent.value !== undefined && (isEmpty.value || compare(reading, divide(spent.value, 2)) < 0)) spent.value = undefined
    }

    const link = deviceLink({
      key: 'scaleSetting',
      name: '称重',
      suits: ({ notifies }) => notifies,
      choose: (channels) => channels.at(-1)!,
      opened: (connection, device) => {
        weight.value = quantity(0)
        isInUse.value = true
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
      isInUse,
      spent,
      /** The kilograms that still count: neither water nor a lifted basket, and no goods twice. */
      uncounted: computed(() => (spent.value === undefined && !isEmpty.value ? weight.value : quantity(0))),
      /** What lies on the scale has been counted. Answers how to take that back, as long as it lies there. */
      spend(): () => void {
        const before = spent.value
        if (!isEmpty.value) spent.value = weight.value
        return () => void (spent.value &&= before)
      },
      /** What lies on the scale counts again. */
      renew: () => void (spent.value = undefined),
      /** For other goods than it has weighed, the last reading of a scale that is gone says nothing. */
      forget: () => void (link.device.value || (weight.value = quantity(0))),
      disconnect() {
        link.disconnect()
        isInUse.value = false
      },
    }
  },
  { keep: { app: ['isInUse', 'spent'] } },
)

/** A scale sends the weight as text. What isn't a number as a whole reads 0. */
export function readWeight(bytes: Uint8Array): Quantity {
  const text = String.fromCharCode(...bytes).trim()
  return quantity(/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text) ? Number(text) : 0)
}
