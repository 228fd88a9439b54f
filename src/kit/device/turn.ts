/** Turns the whole app on its side, or back. Answers whether the phone lets an app do that. */
export async function turnScreen(isOnSide: boolean): Promise<boolean> {
  const { orientation } = screen as unknown as { orientation?: { lock?: (to: string) => Promise<void>; unlock: () => void } }
  try {
    if (isOnSide) await orientation!.lock!('landscape')
    else orientation!.unlock()
    return true
  } catch {
    return false
  }
}
