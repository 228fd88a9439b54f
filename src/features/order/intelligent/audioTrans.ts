import { config } from '@/kit/config'
import { jsRecorder } from './record'
import { renderResult, type Message } from './speech'

const business = { language: 'zh_cn', domain: 'iat', accent: 'mandarin', vad_eos: 5000, dwa: 'wpgs' }
const sound = { format: 'audio/L16;rate=16000', encoding: 'raw' }
const base64 = (block: Int16Array) => btoa(String.fromCharCode(...new Uint8Array(block.buffer)))

/**
 * Starts a dictation: sends the microphone's sound to the service and calls `result` with the whole text at each update.
 * `ended` is called once, when the service has ended the session or something has failed.
 */
export function audioTrans(
  { appid, url }: { appid: string; url: string },
  on: { result: (text: string) => void; ended: (problem?: string) => void },
) {
  const address = new URL(url, new URL(config.baseUrl, location.href))
  address.protocol = address.protocol.replace('http', 'ws')
  const socket = new WebSocket(address)
  const send = (data: object) => {
    if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify({ common: { app_id: appid }, business, data }))
  }
  const recorder = jsRecorder((block) => send({ status: 1, ...sound, audio: base64(block) }))
  let heard = { finalText: '', text: '' }
  let isOver = false

  function end(problem?: string): void {
    if (isOver) return
    isOver = true
    recorder.recStop()
    socket.close()
    on.ended(problem)
  }

  socket.onopen = () => {
    send({ status: 0, ...sound })
    recorder.recStart().catch(() => end('无法使用麦克风，请检查权限后重试'))
  }
  socket.onmessage = ({ data }: MessageEvent<string>) => {
    if (isOver) return
    const message = JSON.parse(data) as Message
    if (message.data?.result) {
      heard = renderResult(heard, message)
      on.result(heard.text)
    }
    if (message.code !== 0) end('语音识别失败，请重新录入')
    else if (message.data?.status === 2) end()
  }
  socket.onclose = () => end('语音识别已中断，请重新录入')

  return {
    /** Stops recording. Results for the last words may still arrive. */
    stop: recorder.recStop,
    /** Stops recording and drops all further results. */
    close() {
      isOver = true
      recorder.recStop()
      socket.close()
    },
  }
}
