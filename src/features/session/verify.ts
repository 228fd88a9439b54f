import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { isUnanswered } from '@/kit/request'
import { storage } from '@/kit/storage'
import { toast } from '@/kit/toast'
import { captcha } from './login.api'

/** The picture whose digits are asked for before an SMS is sent. A tap on it brings another. */
export function useCaptcha() {
  const picture = shallowRef({ img: '', key: '' })
  const loadCaptcha = async () => {
    picture.value = (await captcha()).data
  }
  return { picture, loadCaptcha }
}

const SECONDS = 60

/** Counts down to the next SMS. Under a name it runs on when its page is left, and after a restart. */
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

  return { left, start, stop: () => (end.value = 0) }
}

/** For a new password whose answer got lost: nobody can ask the server which one is in force. */
export function tellInDoubt(error: unknown): never {
  if (isUnanswered(error)) toast('没有收到结果，密码可能已经修改，登录时请先试新密码', 5000)
  throw error
}
