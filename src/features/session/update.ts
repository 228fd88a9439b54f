import { config } from '@/kit/config'
import { platform } from '@/kit/device/platform'
import { installVersion } from '@/kit/device/version'
import { confirm } from '@/kit/dialog'
import { isOffline, isUnanswered } from '@/kit/request'
import { storage } from '@/kit/storage'
import { toast, waitFor } from '@/kit/toast'
import { lastVersion } from './base.api'

/** Key of the version that the user has agreed to. */
const ASKED = 'askedVersion'

interface UpdateOptions {
  /** Says so when there is nothing newer. */
  isShowMessage?: boolean
  /** At the start only a compulsory version is worth a question. */
  source?: 'init' | 'system'
}

/** Looks for a newer version and takes it when the user agrees. */
export async function updateApp({ isShowMessage, source = 'init' }: UpdateOptions = {}): Promise<void> {
  const { data } = await lastVersion(
    { app_type: 1, system_type: platform === 'ios' ? 2 : 1, internal_version_sn: config.versionCode },
    { hideMsg: source === 'init' },
  )
  if (source === 'init' && data.must_update !== 1) return
  if (Number(data.internal_version_sn) <= config.versionCode) return isShowMessage ? toast('当前已是最新版本') : undefined

  // Asked for once, it comes by itself as soon as it can be fetched.
  const asked = String(data.internal_version_sn)
  if (source === 'init' && storage.get(ASKED) === asked) return
  const question = { title: 'APP更新提醒', message: '请升级到最新版本！', confirmText: '立即升级', cancelText: '稍后升级' }
  if (!(await confirm(question))) return
  storage.set(ASKED, asked)
  if (!(await waitFor(installVersion(), '版本升级请稍等...'))) toast('新版本暂时无法下载，稍后会自动更新', 3000)
}

/** The check of the start, made up for by the first connection when there was none. */
export async function checkVersion(): Promise<void> {
  try {
    await updateApp()
  } catch (error) {
    if (isOffline(error) || isUnanswered(error)) addEventListener('online', () => void updateApp(), { once: true })
  }
}
