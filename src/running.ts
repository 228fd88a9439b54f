import { placeScreen } from './kit/device/choosePlace'
import { listenForShortcuts } from './kit/device/shortcuts'
import { keepOffline } from './kit/device/version'
import { preload } from './kit/pages'
import { LOGIN } from './kit/routes'
import { checkVersion } from './features/session/update'

/** What the app begins once its first page stands. */
export function beginRunning(): void {
  placeScreen.load = () => import('./ui/PlaceScreen.vue')
  listenForShortcuts()
  void checkVersion()
  void keepOffline()
  // Signing out needs no network.
  void preload(LOGIN)
}
