import { placeScreen } from './kit/device/choosePlace'
import { listenForShortcuts } from './kit/device/shortcuts'
import { keepOffline } from './kit/device/version'
import { deleteOldDrafts } from './kit/persist'
import { storage } from './kit/storage'
import { checkVersion } from './features/session/update'

/** Starts what can wait until the first page is visible. */
export function runAfterStart(): void {
  placeScreen.load = () => import('./ui/PlaceScreen.vue')
  listenForShortcuts()
  void checkVersion()
  void keepOffline()
  deleteOldDrafts()
  if (storage.get('token')) void import('./features/media/pendingUploads').then(({ deleteOldFiles }) => deleteOldFiles()).catch(() => {})
  refreshAtMidnight()
  if (matchMedia('(any-pointer: fine)').matches) void import('./kit/device/mouse').catch(() => {})
}

/** Refreshes an app that stays open overnight as if the user had come back to it, because "今日" (today) is another day now. */
function refreshAtMidnight(): void {
  const tomorrow = new Date().setHours(24, 0, 1, 0)
  setTimeout(() => {
    dispatchEvent(new Event('visibilitychange'))
    refreshAtMidnight()
  }, tomorrow - Date.now())
}
