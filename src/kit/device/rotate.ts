/** Switches the app to landscape, or back. Returns whether the phone allows that. */
export async function rotateScreen(isOnSide: boolean): Promise<boolean> {
  const { orientation } = screen as unknown as { orientation?: { lock?: (to: string) => Promise<void>; unlock: () => void; type: string } }
  try {
    if (isOnSide) await orientation!.lock!('landscape')
    else orientation!.unlock()
    // Some browsers report success without turning the screen.
    return !isOnSide || orientation!.type.startsWith('landscape')
  } catch {
    return false
  }
}
