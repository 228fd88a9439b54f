import './kit/polyfills'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { listenForPush } from './kit/device/push'
import { confirm } from './kit/dialog'
import { whenIdle } from './kit/idle'
import { refreshPages } from './kit/pages'
import { persist } from './kit/persist'
import { replyHooks, RequestFailure } from './kit/request'
import { isMissingCode, needsReload } from './kit/screens'
import { startPages } from './kit/stack'
import { storage } from './kit/storage'
import { toast, waitFor } from './kit/toast'
import { useUserStore } from './features/session/user.store'
import { runAfterStart } from './afterStart'
// The login page is in the start file, because loading it separately would delay the first page that new users see.
import './pages/login/login.vue'
import './style.css'

const app = createApp(App).use(createPinia().use(persist))

// The user has been told of a failed request already; anything else is our own fault.
const report = (error: unknown) => {
  if (error instanceof RequestFailure) return
  if (isMissingCode(error)) return void offerRestart(error)
  console.error(error)
  toast('操作出错了，请重试')
}
app.config.errorHandler = report
addEventListener('unhandledrejection', (event) => {
  event.preventDefault()
  report(event.reason)
})

async function offerRestart(error: unknown) {
  if (!(await needsReload(error))) toast('网络连接失败，请检查网络后重试')
  else if (await confirm({ message: '部分功能没有加载成功，需要重新打开本页', confirmText: '重新打开' })) location.reload()
}

const user = useUserStore()
replyHooks.signedOut = user.handleEndedSession
replyHooks.writeUnanswered = refreshPages
replyHooks.shortStock = (goods) => {
  void import('./features/document/lines/stockHints').then(({ showShortStock }) => showShortStock(goods))
  return true
}

// Another window of the app has signed out or changed the account.
addEventListener('storage', (event) => event.key === 'token' && location.reload())

app.mount('#app')
listenForPush(start())

/** Not awaited at the top level: pages import code from this module's file, so they would wait for this module to finish. */
async function start(): Promise<void> {
  if (storage.get('token')) {
    const loadingSession = user.loadSession()
    if (!user.shop) await waitFor(loadingSession).catch(() => {})
    // Without the staff record, only the workbench can be opened: it requests the record again.
    if (!user.shop) history.replaceState(null, '', '#/')
  }
  const first = import.meta.glob(['/src/pages/login/login.vue', '/src/pages/application/application/index.vue'])
  await startPages(first, () => import('./screens'))
  whenIdle(runAfterStart)
}
