import { placeScreen } from './kit/device/choosePlace'
import { listenForShortcuts } from './kit/device/shortcuts'
import { keepOffline } from './kit/device/version'
import { forgetLeft } from './kit/persist'
import { storage } from './kit/storage'
import { checkVersion } from './features/session/update'

/** What the app begins once its first page stands. */
export function beginRunning(): void {
  placeScreen.load = () => import('./ui/PlaceScreen.vue')
  listenForShortcuts()
  void checkVersion()
  void keepOffline()
  forgetLeft()
  if (storage.get('token')) void import('./features/media/waiting').then(({ forgetOld }) => forgetOld()).catch(() => {})
  followDays()
  if (matchMedia('(any-pointer: fine)').matches) void import('./kit/device/mouse').catch(() => {})
}

/** An app that stays in sight overnight looks again on the new day, as if it had come back: "今日" has moved on. */
function followDays(): void {
  const tomorrow = new Date().setHours(24, 0, 1, 0)
  setTimeout(() => {
    dispatchEvent(new Event('visibilitychange'))
    followDays()
  }, tomorrow - Date.now())
}
