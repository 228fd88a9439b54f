/** Turns the whole app on its side, or back. Answers whether the phone lets an app do that. */
export async function turnScreen(isOnSide: boolean): Promise<boolean> {
  const { orientation } = screen as unknown as { orientation?: { lock?: (to: string) => Promise<void>; unlock: () => void; type: string } }
  try {
    if (isOnSide) await orientation!.lock!('landscape')
    else orientation!.unlock()
    // Some browsers agree and leave it as it is.
    return !isOnSide || orientation!.type.startsWith('landscape')
  } catch {
    return false
  }
}
