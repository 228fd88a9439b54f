import { readFileSync } from 'node:fs'
import { join } from 'node:path'

/** Says whether a field may be missing (`isOptional`), and the same for the fields of the record in it (`fields`). */
interface OptionalFields {
  isOptional: boolean
  fields: Map<string, OptionalFields>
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
      const all: OptionalFields = { isOptional: false, fields: new Map() }
      for (const name of names) {
        let field = all
        for (const part of name.split('.')) {
          if (!field.fields.has(part)) field.fields.set(part, { isOptional: false, fields: new Map() })
          field = field.fields.get(part)!
        }
        field.isOptional = true
      }
      return [path, all]
    }),
)

/** Sets the fields that an answer may leave out to null, to test the app against a server that sends only what it must. */
export function frugal(path: string, data: unknown): unknown {
  const known = requests.get(path)
  return known ? clearOptional(JSON.parse(JSON.stringify(data ?? null)), known, false) : data
}

/**
 * `isKept`: an optional record that has optional fields of its own stays, and only these fields become null. It is set inside
 * records and for every other row of a list, so that both cases occur.
 */
function clearOptional(value: unknown, { fields }: OptionalFields, isKept: boolean): unknown {
  if (Array.isArray(value)) return value.map((row, index) => clearOptional(row, { isOptional: false, fields }, index % 2 === 1))
  if (typeof value !== 'object' || value === null) return value
  const record = value as Record<string, unknown>
  for (const [name, field] of fields) {
    if (field.isOptional && !(field.fields.size && isKept)) record[name] = null
    else record[name] = clearOptional(record[name], field, true)
  }
  return record
}
