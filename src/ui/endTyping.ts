/**
 * Called for Enter in a search box: takes over the last word, and returns whether to search for it now. Android's keyboards keep each
 * word open until a blank follows, and `v-model` takes an open word only with a `change` event. `false`: the key has only confirmed a
 * word of an input method. Then it has the code 229.
 */
export function endTyping({ keyCode, target }: KeyboardEvent): boolean {
  if (keyCode === 229) return false
  target!.dispatchEvent(new Event('change'))
  return true
}
