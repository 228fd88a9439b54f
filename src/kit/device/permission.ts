import { h } from 'vue'
import { confirm } from '../dialog'
import { toast } from '../toast'
import { openOverlay } from './overlay'
import { platform } from './platform'

/** Title and text of the explanation that is shown while the system asks for a permission. */
const REASONS = {
  RECORD_AUDIO: ['Varnelo订货对录音权限申请说明', '便于您使用该功能进行语音输入，快捷生成订单。'],
  CAMERA: ['Varnelo订货对相机权限申请说明', '便于您使用该功能进行扫码，快捷输入条码信息进行搜索。'],
  BLUETOOTH_ADMIN: ['Varnelo订货对蓝牙权限申请说明', '便于您使用蓝牙功能传输票据信息进行打印功能。'],
  ACCESS_FINE_LOCATION: ['Varnelo订货对地理位置权限申请说明', 'Varnelo订货可以提供基于位置的服务、定位导航等功能。'],
  WRITE_EXTERNAL_STORAGE: ['Varnelo订货对存储空间/照片权限申请说明', '便于您使用该功能上传您的照片/图片/视频进行商品或订单相关的编辑。'],
  CALL_PHONE: ['Varnelo订货拨打电话权限申请说明', '便于您使用该功能联系客服、客户及收货人等。'],
} as const

export type Permission = keyof typeof REASONS
/** 1 granted, 0 refused this time, -1 refused for good. */
export type PermissionAnswer = 1 | 0 | -1

/** The permissions that browsers know, each with a call that makes the browser ask for it. The others aren't needed in a browser. */
const QUESTIONS: { [name in Permission]?: [name: string, ask: () => Promise<unknown>] } = {
  CAMERA: ['camera', () => tryMedia({ video: true })],
  RECORD_AUDIO: ['microphone', () => tryMedia({ audio: true })],
  ACCESS_FINE_LOCATION: [
    'geolocation',
    () => new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject, { maximumAge: Infinity })),
  ],
}

const granted = new Set<Permission>()

/** Asks for the permission that an action needs. The action may only go on if the answer is 1. */
export async function requestPermission(name: Permission): Promise<PermissionAnswer> {
  const question = QUESTIONS[name]
  // iOS asks by itself when the action starts. Without https, browsers don't offer these permissions at all.
  if (platform === 'ios' || !question || !isSecureContext) return 1

  const answer = await askSystem(name, ...question)
  if (answer === 1) granted.add(name)
  else granted.delete(name)
  if (answer === -1 && (await confirm({ title: '提示', message: '操作权限已被拒绝，请手动前往设置', confirmText: '立即设置' })))
    openSettings()
  return answer
}

async function askSystem(name: Permission, system: string, ask: () => Promise<unknown>): Promise<PermissionAnswer> {
  const status = await navigator.permissions?.query({ name: system as PermissionName }).catch(() => undefined)
  if (status?.state === 'granted') return 1
  if (status?.state === 'denied') return -1

  const decision = () => ({ granted: 1, denied: -1, prompt: 0 } as const)[status?.state ?? 'prompt']
  const decided = new Promise((resolve) => status?.addEventListener('change', resolve, { once: true }))
  const banner = granted.has(name) ? undefined : explain(name)
  try {
    // Finding a position may take long after the user has decided, so the decision is watched, too. Back closes the explanation and
    // counts as 0.
    return await Promise.race([
      ask().then(() => 1 as const),
      decided.then(decision),
      ...(banner ? [banner.answer.then(() => 0 as const)] : []),
    ])
  } catch (error) {
    // Other errors, like a missing camera or an unknown position, aren't refusals.
    if (!isRefusal(error)) return 1
    return decision() === -1 ? -1 : 0
  } finally {
    banner?.close()
  }
}

const isRefusal = (error: unknown) =>
  error instanceof GeolocationPositionError ? error.code === error.PERMISSION_DENIED : (error as Error).name === 'NotAllowedError'

async function tryMedia(wanted: MediaStreamConstraints): Promise<void> {
  const stream = await navigator.mediaDevices.getUserMedia(wanted)
  stream.getTracks().forEach((track) => track.stop())
}

function explain(name: Permission) {
  const [title, text] = REASONS[name]
  return openOverlay(() =>
    h('div', { id: 'per-modal', class: 'fixed inset-0 z-[9500] bg-[#444]/60 pt-[calc(env(safe-area-inset-top)+48px)]' }, [
      h('div', { class: 'mx-auto min-h-[100px] w-[90%] rounded-lg bg-white p-3.5', role: 'status' }, [
        h('b', { class: 'block font-medium text-black' }, title),
        h('p', { class: 'mt-1.5 text-[14px] leading-5 text-[#656563]' }, text),
      ]),
    ]),
  )
}

/** Tells the user how to change the permission, because a page can't open the settings. An installed app has no address bar. */
export function openSettings(): void {
  const isInstalled = matchMedia('(display-mode: standalone)').matches
  toast(
    isInstalled ? '请打开手机的“设置”，在“应用”中找到Varnelo订货，允许该权限后重试' : '请点击地址栏左侧的图标，在“权限”中允许后重试',
    4000,
  )
}
