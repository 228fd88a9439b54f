import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { isAccount, isSigned } from './signature'

/**
 * What the simulated dictation service answers. It doesn't recognise speech: after every half second of sound, it returns the
 * next of these texts. `apd` appends a text, `rpl` replaces the one before.
 */
const WORDS: ['apd' | 'rpl', string][] = [
  ['apd', '西瓜'],
  ['rpl', '西瓜五斤'],
  ['apd', '，土豆'],
  ['rpl', '，土豆两袋'],
  ['apd', '，可乐三'],
  ['rpl', '，可乐三箱'],
]
/** bytes of sound in each message, which last 40 ms */
const BLOCK = 1280
/** messages with sound that it takes to get the next text */
const PER_WORD = 12
/** milliseconds of silence after which the dictation ends */
const SILENCE = 5000

const sockets = new WebSocketServer({ noServer: true })

/** Listener for the server's `upgrade` event. It connects phones to the dictation service. */
export function dictation(request: IncomingMessage, socket: Duplex, head: Buffer): void {
  const address = new URL(request.url ?? '', 'http://demo')
  if (address.pathname !== '/v3/speech') return
  if (!isSigned(address)) return void socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
  sockets.handleUpgrade(request, socket, head, listen)
}

function listen(socket: WebSocket): void {
  let heard = 0
  let begun = false
  const answer = (status: number, result?: object) => socket.send(JSON.stringify({ code: 0, message: 'success', data: { status, result } }))
  const refuse = (message: string) => {
    socket.send(JSON.stringify({ code: 10_005, message }))
    socket.close()
  }
  let quiet = setTimeout(() => answer(2), SILENCE)

  socket.on('message', (text) => {
    const { common, data } = frameOf(String(text))
    if (!isAccount(common?.app_id)) return refuse('app_id')
    if (data?.status === 0) return void (begun = true)
    const sound = Buffer.from(String(data?.audio), 'base64')
    if (!begun || sound.length !== BLOCK) return refuse('audio')
    if (!isLoud(sound)) return
    clearTimeout(quiet)
    quiet = setTimeout(() => answer(2), SILENCE)
    const word = ++heard % PER_WORD ? undefined : WORDS[heard / PER_WORD - 1]
    if (word) answer(1, { pgs: word[0], ws: [...word[1]].map((w) => ({ cw: [{ w }] })) })
  })
  socket.on('close', () => clearTimeout(quiet))
}

interface Frame {
  common?: { app_id: string }
  data?: { status: number; audio?: string }
}

function frameOf(text: string): Frame {
  try {
    return (JSON.parse(text) as Frame | null) ?? {}
  } catch {
    return {}
  }
}

const isLoud = (sound: Buffer) =>
  Array.from({ length: BLOCK / 2 }, (_, index) => Math.abs(sound.readInt16LE(index * 2))).some((level) => level > 1500)
