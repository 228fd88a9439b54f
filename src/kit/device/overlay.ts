import { h, render, watch, type Component } from 'vue'
import { topPage } from '../pages'

/**
 * Shows a component over the whole app until it emits `answer`. If the user goes back or another page opens, it closes without
 * an answer.
 */
export function openOverlay<T>(screen: Component, given: object = {}) {
  const page = topPage.value
  const container = document.body.appendChild(document.createElement('div'))
  let close!: (answer?: T) => void
  const answer = new Promise<T | undefined>((resolve) => {
    close = (value) => {
      stop()
      page?.popups.delete(cancel)
      render(null, container)
      container.remove()
      resolve(value)
    }
  })
  const cancel = () => close()
  const stop = watch(topPage, cancel)
  page?.popups.add(cancel)
  render(h(screen, { ...given, onAnswer: close }), container)
  return { answer, close: cancel }
}
