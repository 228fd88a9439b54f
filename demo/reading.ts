import { Refusal } from './serve'

/**
 * What a request carries. All that comes from outside is checked here, so that routes get plain records of a sensible
 * size, whoever sent them.
 */
export async function readRequest(request: Request): Promise<unknown> {
  if (request.method === 'GET') return readQuery(new URL(request.url))
  if (request.headers.get('content-type')?.startsWith('multipart/')) {
    const form = await request.formData().catch(() => undefined)
    return Object.fromEntries(form ?? [])
  }
  const body = readJson(await request.text())
  if (typeof body !== 'object' || Array.isArray(body)) throw new Refusal('请求格式错误')
  return body
}

/** Also for lists that travel as a text inside a record. */
export function readJson(text: string): unknown {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    throw new Refusal('请求格式错误')
  }
  checked(value)
  return value
}

const DEEPEST = 12
/** These are written down as one text, never as a list or a record; "warehouse_ids_name" names several. */
const ONE_TEXT = /(^|(?<!_ids)_)(name|title|remark|mobile)$/
/** And these as nothing but a text: lists are searched and sorted by them. */
const TEXT_ALONE = /(^|_)barcode$|^(alias|item_sn|sku_sn|remark_sn|add_time|delivery_time)$|_date$/
const AMOUNT = /total|price|money|fee|quantity/
const LARGEST = 1e10

function checked(value: unknown, key = '', depth = 0): void {
  if (value === null && !key) throw new Refusal('请求格式错误')
  if (AMOUNT.test(key) && Math.abs(Number(value)) > LARGEST) throw new Refusal('数值过大')
  if (TEXT_ALONE.test(key) && typeof value !== 'string') throw new Refusal('请求格式错误')
  if (typeof value !== 'object' || value === null) return
  if (depth > DEEPEST || ONE_TEXT.test(key)) throw new Refusal('请求格式错误')
  if (Array.isArray(value)) for (const row of value) checked(row, '', depth + 1)
  else for (const [name, own] of Object.entries(value)) checked(own, name, depth + 1)
}

/** Keys whose values stay texts, however much they look like numbers or lists. */
const TEXT = /search|key_?word|name|mobile|_sn$|title|code|remark|start|end|date|time/
const SEARCHED = /search|key_?word|name|title/

/** The reverse of the app's query: numbers come back as numbers, lists and records from their JSON text. */
function readQuery(url: URL): Record<string, unknown> {
  return Object.fromEntries(
    [...url.searchParams].map(([key, text]) => {
      const isText = TEXT.test(key) && !/_(type|id)$/.test(key)
      if (/^[[{]/.test(text) && !SEARCHED.test(key)) return [key, isText ? listOr(text) : readJson(text)]
      return [key, !isText && text !== '' && String(Number(text)) === text ? Number(text) : text]
    }),
  )
}

/** Several numbers of documents travel as a list; what somebody typed is his text. */
function listOr(text: string): unknown {
  try {
    return readJson(text)
  } catch {
    return text
  }
}
