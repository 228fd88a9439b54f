import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'

/** The server's account at the dictation service. Phones never get the secret, only an address that was signed with it. */
const account = { appid: randomBytes(4).toString('hex'), key: randomBytes(16).toString('hex'), secret: randomBytes(16).toString('hex') }
const HOST = 'speech.demo'
const MINUTES = 5

const sign = (date: string) =>
  createHmac('sha256', account.secret).update(`host: ${HOST}\ndate: ${date}\nGET /v3/speech HTTP/1.1`).digest('base64')

export function signedAddress(): { appid: string; url: string } {
  const date = new Date().toUTCString()
  const authorization = `api_key="${account.key}", algorithm="hmac-sha256", headers="host date request-line", signature="${sign(date)}"`
  const query = new URLSearchParams({ authorization: Buffer.from(authorization).toString('base64'), date, host: HOST })
  return { appid: account.appid, url: `/v3/speech?${query}` }
}

export function isSigned(address: URL): boolean {
  const date = address.searchParams.get('date') ?? ''
  const authorization = Buffer.from(address.searchParams.get('authorization') ?? '', 'base64').toString()
  const given = Buffer.from(/signature="([^"]*)"/.exec(authorization)?.[1] ?? '')
  const own = Buffer.from(sign(date))
  return Math.abs(Date.now() - Date.parse(date)) < MINUTES * 60_000 && given.length === own.length && timingSafeEqual(given, own)
}

export const isAccount = (appid: unknown) => appid === account.appid
