import { readFileSync } from 'node:fs'
import { join } from 'node:path'

/** Says whether a field may be missing (`may`), and the same for the fields of the record in it (`within`). */
interface Spared {
  may: boolean
  within: Map<string, Spared>
}

/**
 * Each line of the file names the path of a request and the fields that its answer may leave out. `list.images` is a field of
 * every row.
 */
const requests = new Map(
  readFileSync(join(import.meta.dirname, 'frugal.txt'), 'utf8')
    .trim()
    .split('\n')
    .map((line) => {
      const [path, ...names] = line.split(' ')
      const all: Spared = { may: false, within: new Map() }
      for (const name of names) {
        let field = all
        for (const part of name.split('.')) {
          if (!field.within.has(part)) field.within.set(part, { may: false, within: new Map() })
          field = field.within.get(part)!
        }
        field.may = true
      }
      return [path, all]
    }),
)

/** Sets the fields that an answer may leave out to null, to test the app against a server that sends only what it must. */
export function frugal(path: string, data: unknown): unknown {
  const fields = requests.get(path)
  return fields ? spare(JSON.parse(JSON.stringify(data ?? null)), fields, false) : data
}

/**
 * `isKept`: an optional record that has optional fields of its own stays, and only these fields become null. It is set inside
 * records and for every other row of a list, so that both cases occur.
 */
function spare(value: unknown, { within }: Spared, isKept: boolean): unknown {
  if (Array.isArray(value)) return value.map((row, index) => spare(row, { may: false, within }, index % 2 === 1))
  if (typeof value !== 'object' || value === null) return value
  const record = value as Record<string, unknown>
  for (const [name, field] of within) {
    if (field.may && !(field.within.size && isKept)) record[name] = null
    else record[name] = spare(record[name], field, true)
  }
  return record
}
