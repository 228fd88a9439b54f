import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { storage } from '@/kit/storage'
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
