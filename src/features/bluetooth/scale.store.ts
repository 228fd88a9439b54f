import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { add, compare, divide, multiply, quantity, type Quantity } from '@/common/money'
import { toast } from '@/kit/toast'
import { deviceLink } from './deviceLink'

/** In kilograms: how much an empty scale may be off, and how much water wet goods leave on it at most. */
const TOLERANCE = quantity(0.02)
const RESIDUE = quantity(0.06)

/**
 * The app's Bluetooth scale. `weight` is its last reading in kilograms. `isInUse` and `spent` survive a restart of the app: the
 * connection is lost then, but the user still wants to weigh, and the same goods may still be on the scale.
 */
export const useScale = defineStore(
  'scale',
  () => {
    const weight = shallowRef(quantity(0))
    /** The user works with a scale: they have connected one, and have neither disconnected it nor typed a weight without it since. */
    const isInUse = ref(false)
    /** The reading of goods that have already been counted but are still on the scale. */
    const spent = shallowRef<Quantity>()
    /** What the scale may show without goods, because wet goods leave water behind. */
    const residue = shallowRef(quantity(0))
    const isEmpty = computed(() => compare(weight.value, add(residue.value, TOLERANCE)) <= 0)

    function onReading(reading: Quantity): void {
      // Goods and tared baskets may leave up to `RESIDUE` behind when they are taken off. Lower readings then show how much it really is.
      if (compare(reading, 0) < 0 || compare(reading, multiply(RESIDUE, 2)) > 0) residue.value = RESIDUE
      else if (compare(reading, residue.value) < 0) residue.value = reading
      weight.value = reading
      if (spent.value !== undefined && (isEmpty.value || compare(reading, divide(spent.value, 2)) < 0)) spent.value = undefined
    }

    const link = deviceLink({
      key: 'scaleSetting',
      name: '称重',
      isSuitable: ({ notifies }) => notifies,
      chooseChannel: (channels) => channels.at(-1)!,
      onConnect: (connection, device) => {
        weight.value = quantity(0)
        isInUse.value = true
        return (
          connection
            .listen(device, (bytes) => onReading(readWeight(bytes)))
            // The scale stays connected, so that the user can choose another characteristic.
            .catch(() => toast('获取特征值失败'))
        )
      },
    })
    return {
      ...link,
      weight,
      isInUse,
      spent,
      /**
       * The weight of goods that haven't been counted yet, in kilograms. Water on the scale and negative readings (a tared
       * basket was lifted) don't count.
       */
      uncounted: computed(() => (spent.value === undefined && !isEmpty.value ? weight.value : quantity(0))),
      /** Marks the goods on the scale as counted. Returns a function that undoes this, as long as they are still there. */
      markCounted(): () => void {
        const before = spent.value
        if (!isEmpty.value) spent.value = weight.value
        return () => void (spent.value &&= before)
      },
      /** Lets the goods on the scale be counted again. */
      unmarkCounted: () => void (spent.value = undefined),
      /**
       * Resets the weight if no scale is connected. Called before other goods are weighed, because the last reading doesn't
       * apply to them.
       */
      resetIfDisconnected: () => void (link.device.value || (weight.value = quantity(0))),
      disconnect() {
        link.disconnect()
        isInUse.value = false
      },
    }
  },
  { persist: { app: ['isInUse', 'spent'] } },
)

/** Reads the weight that a scale sends as text. Returns 0 if the text isn't just a number. */
export function readWeight(bytes: Uint8Array): Quantity {
  const text = String.fromCharCode(...bytes).trim()
  return quantity(/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text) ? Number(text) : 0)
}
