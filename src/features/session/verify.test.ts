import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { useCountdown } from './verify'

test('a countdown continues after its page is opened again, unless it was stopped because no text message was sent', () => {
  const open = () => effectScope().run(() => useCountdown('security'))!
  open().start()
  const reopened = open()
  expect(reopened.left.value).toBe(60)
  reopened.stop()
  expect(open().left.value).toBe(0)
})
