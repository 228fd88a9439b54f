import { readFileSync } from 'node:fs'
import { join } from 'node:path'

/** The fields that a record may lack, and those of the records in it. */
interface Spared {
  may: boolean
  within: Map<string, Spared>
}

/** A line a request: its path, and what its answer may leave out. `list.images` is a field of every row. */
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

/** What a server answers that says no more than it must. */
export function frugal(path: string, data: unknown): unknown {
  const fields = requests.get(path)
  return fields ? spare(JSON.parse(JSON.stringify(data ?? null)), fields, false) : data
}

/** A record within a record is kept where it has fields of its own to lack; of a list's rows every other one keeps it. */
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
