import { nextTick, shallowRef } from 'vue'

/** Where nothing can be pressed for the moment. */
export const cover = shallowRef<{ left: string; top: string }>()

let lastTap = { x: 0, y: 0 }
addEventListener('click', (event) => (lastTap = event), true)

/** Covers the spot of the last tap while something else comes up there: a double tap must not press it. */
export async function coverTap(): Promise<void> {
  const own = (cover.value = { left: `${lastTap.x}px`, top: `${lastTap.y}px` })
  await nextTick()
  setTimeout(() => cover.value === own && (cover.value = undefined), 300)
}
