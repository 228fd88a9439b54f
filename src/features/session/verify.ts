import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { isUnanswered } from '@/kit/request'
import { storage } from '@/kit/storage'
import { toast } from '@/kit/toast'
import { captcha } from './login.api'

/** The captcha picture, whose digits have to be typed before an SMS is sent. `loadCaptcha` loads another one. */
export function useCaptcha() {
  const picture = shallowRef({ img: '', key: '' })
  const loadCaptcha = async () => {
    picture.value = (await captcha()).data
  }
  return { picture, loadCaptcha }
}

const SECONDS = 60

/** Counts down the seconds until the next SMS can be sent. With a name it continues after the page is left and after a restart. */
export function useCountdown(name = '') {
  const key = `countdown:${name}`
  const now = ref(Date.now())
  const end = ref(name ? Number(storage.get(key)) : 0)
  const left = computed(() => Math.min(Math.max(Math.ceil((end.value - now.value) / 1000), 0), SECONDS))
  const timer = setInterval(() => (now.value = Date.now()), 250)
  onScopeDispose(() => clearInterval(timer))

  function start() {
    now.value = Date.now()
    end.value = now.value + SECONDS * 1000
    if (name) storage.set(key, String(end.value))
  }

  function stop() {
    end.value = 0
    storage.remove(key)
  }

  return { left, start, stop }
}

/**
 * Handles a failed change of password. If the reply was lost, the user is told to try the new password first, because the app
 * can't find out which one is valid.
 */
export function warnIfUnanswered(error: unknown): never {
  if (isUnanswered(error)) toast('没有收到结果，密码可能已经修改，登录时请先试新密码', 5000)
  throw error
}
