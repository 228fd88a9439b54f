import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { isAccount, isSigned } from './signature'

/**
 * Plays the dictation service. It understands nothing: for each part of a second in which it hears something it gives
 * out the next words of one order, some of them corrected by what follows.
 */
const WORDS: ['apd' | 'rpl', string][] = [
  ['apd', '西瓜'],
  ['rpl', '西瓜五斤'],
  ['apd', '，土豆'],
  ['rpl', '，土豆两袋'],
  ['apd', '，可乐三'],
  ['rpl', '，可乐三箱'],
]
const BLOCK = 1280
const PER_WORD = 12
const SILENCE = 5000

const sockets = new WebSocketServer({ noServer: true })

/** For the server's event `upgrade`. */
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
