import { defineStore } from 'pinia'
import { onScopeDispose, shallowRef } from 'vue'
import { quantity, type Quantity } from '@/common/money'
import { toast } from '@/kit/toast'
import { deviceLink } from './deviceLink'

const takers = new Set<(weight: Quantity) => void>()

/** The app's Bluetooth scale. `weight` is its last reading in kilograms. */
export const useScale = defineStore('scale', () => {
  const weight = shallowRef(quantity(0))
  const link = deviceLink({
    key: 'scaleSetting',
    name: '称重',
    suits: ({ notifies }) => notifies,
    choose: (channels) => channels.at(-1)!,
    opened: (connection, device) =>
      connection
        .listen(device, (bytes) => {
          weight.value = readWeight(bytes)
          for (const take of takers) take(weight.value)
        })
        // It stays connected, so that another characteristic can be chosen.
        .catch(() => toast('获取特征值失败')),
  })
  return {
    ...link,
    weight,
    disconnect() {
      weight.value = quantity(0)
      link.disconnect()
    },
  }
})

/** Hands each reading to the calling component while it lives, also one that repeats the last. */
export function onWeight(take: (weight: Quantity) => void): void {
  takers.add(take)
  onScopeDispose(() => takers.delete(take))
}

/** A scale sends the weight as text. What isn't a number as a whole reads 0. */
export function readWeight(bytes: Uint8Array): Quantity {
  const text = String.fromCharCode(...bytes).trim()
  return quantity(/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text) ? Number(text) : 0)
}
