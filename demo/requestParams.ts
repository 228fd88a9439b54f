import { Refusal } from './handlers'

/**
 * Reads and checks the parameters of a request, so that routes always get plain records of a sensible size. Only forms with a
 * file are left to their routes to check.
 */
export async function readParams(request: Request): Promise<unknown> {
  if (request.method === 'GET') return readQuery(new URL(request.url))
  if (request.headers.get('content-type')?.startsWith('multipart/')) {
    const form = await request.formData().catch(() => undefined)
    return Object.fromEntries(form ?? [])
  }
  const body = readJson(await request.text())
  if (typeof body !== 'object' || Array.isArray(body)) throw new Refusal('请求格式错误')
  return body
}

/** Parses and checks a JSON text. Also used for lists that are sent as a text inside a record. */
export function readJson(text: string): unknown {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    throw new Refusal('请求格式错误')
  }
  check(value)
  return value
}

const MAX_DEPTH = 12
/** Fields that must not be a list or a record. "warehouse_ids_name" may, because it names several. */
const SINGLE_VALUE = /(^|(?<!_ids)_)(name|title|remark|mobile)$/
/** Fields that must be a text, because lists are searched and sorted by them. */
const TEXT_FIELD = /(^|_)barcode$|^(alias|item_sn|sku_sn|remark_sn|add_time|delivery_time)$|_date$/
const AMOUNT = /total|price|money|fee|quantity/
const MAX_AMOUNT = 1e10

function check(value: unknown, key = '', depth = 0): void {
  if (value === null && !key) throw new Refusal('请求格式错误')
  if (AMOUNT.test(key) && Math.abs(Number(value)) > MAX_AMOUNT) throw new Refusal('数值过大')
  if (TEXT_FIELD.test(key) && typeof value !== 'string') throw new Refusal('请求格式错误')
  if (typeof value !== 'object' || value === null) return
  if (depth > MAX_DEPTH || SINGLE_VALUE.test(key)) throw new Refusal('请求格式错误')
  if (Array.isArray(value)) for (const row of value) check(row, '', depth + 1)
  else for (const [name, own] of Object.entries(value)) check(own, name, depth + 1)
}

/** Query keys whose values stay texts: `TEXT_PARAM` even if they look like numbers, `SEARCH_PARAM` even if they look like lists. */
const TEXT_PARAM = /search|key_?word|name|mobile|_sn$|title|code|remark|start|end|date|time/
const SEARCH_PARAM = /search|key_?word|name|title/

/** Reads the query string that the app writes: turns numbers back into numbers, and JSON texts into lists and records. */
function readQuery(url: URL): Record<string, unknown> {
  return Object.fromEntries(
    [...url.searchParams].map(([key, text]) => {
      const isText = TEXT_PARAM.test(key) && !/_(type|id)$/.test(key)
      if (/^[[{]/.test(text) && !SEARCH_PARAM.test(key)) return [key, isText ? parseListOrText(text) : readJson(text)]
      return [key, !isText && text !== '' && String(Number(text)) === text ? Number(text) : text]
    }),
  )
}

/** Parses a list of document numbers. A text that a user typed, and that only begins like a list, is returned as it is. */
function parseListOrText(text: string): unknown {
  try {
    return readJson(text)
  } catch {
    return text
  }
}
