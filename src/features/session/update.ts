import { config } from '@/kit/config'
import { platform } from '@/kit/device/platform'
import { installVersion } from '@/kit/device/version'
import { confirm } from '@/kit/dialog'
import { isOffline, isUnanswered } from '@/kit/request'
import { storage } from '@/kit/storage'
import { toast, waitFor } from '@/kit/toast'
import { lastVersion } from './base.api'

/** Storage key of the version that the user has agreed to install. */
const AGREED_VERSION = 'askedVersion'

interface UpdateOptions {
  /** Shows a message if there is no newer version. */
  isShowMessage?: boolean
  /** `init`: the check at the start of the app, which only offers compulsory versions. */
  source?: 'init' | 'system'
}

/** Checks for a newer version and installs it if the user agrees. */
export async function updateApp({ isShowMessage, source = 'init' }: UpdateOptions = {}): Promise<void> {
  const { data } = await lastVersion(
    { app_type: 1, system_type: platform === 'ios' ? 2 : 1, internal_version_sn: config.versionCode },
    { hideMsg: source === 'init' },
  )
  if (source === 'init' && data.must_update !== 1) return
  if (Number(data.internal_version_sn) <= config.versionCode) return isShowMessage ? toast('当前已是最新版本') : undefined

  // The user has already agreed to this version: the browser installs it as soon as it can be downloaded.
  const version = String(data.internal_version_sn)
  if (source === 'init' && storage.get(AGREED_VERSION) === version) return
  const question = { title: 'APP更新提醒', message: '请升级到最新版本！', confirmText: '立即升级', cancelText: '稍后升级' }
  if (!(await confirm(question))) return
  storage.set(AGREED_VERSION, version)
  if (!(await waitFor(installVersion(), '版本升级请稍等...'))) toast('新版本暂时无法下载，稍后会自动更新', 3000)
}

/** Checks for a newer version at the start of the app. Without a connection, the check is repeated once the phone is online. */
export async function checkVersion(): Promise<void> {
  try {
    await updateApp()
  } catch (error) {
    if (isOffline(error) || isUnanswered(error)) addEventListener('online', () => void updateApp(), { once: true })
  }
}
