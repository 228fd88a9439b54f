import { randomBytes, scryptSync } from 'node:crypto'

/** Hashes a password with a random salt, so that nobody can read it back. */
export function hashPassword(password: string): string {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}
