import { nextTick, shallowRef } from 'vue'

/** Where nothing can be pressed for the moment. */
export const cover = shallowRef<{ left: string; top: string }>()

let lastTap = { x: 0, y: 0 }
globalThis.addEventListener?.('click', (event) => (lastTap = event), true)

/** Covers the spot of the last tap while something comes up or goes away there: a double tap must not press what is there then. */
export async function coverTap(): Promise<void> {
  const own = (cover.value = { left: `${lastTap.x}px`, top: `${lastTap.y}px` })
  await nextTick()
  setTimeout(() => cover.value === own && (cover.value = undefined), 300)
}
