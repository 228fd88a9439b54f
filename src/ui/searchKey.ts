/**
 * Whether Enter asks for a search. With an input method, it may only confirm a word: then it has the code 229. Android's keyboards keep
 * each word open until a blank follows, and `v-model` takes the last one only with a `change` event.
 */
export function isSearchKey({ keyCode, target }: KeyboardEvent): boolean {
  if (keyCode === 229) return false
  target!.dispatchEvent(new Event('change'))
  return true
}
