import { randomBytes, scryptSync } from 'node:crypto'

/** How passwords of the ordering client are kept: nobody can read them back. */
export function hashed(password: string): string {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}
