import { mark, type Fault } from './reveal'

/** What a form needs, by the names of its fields: each check gives what to tell the user, or nothing. */
export type Checks<T> = Record<string, (form: T) => string | false | undefined>

const faultOf = <T>(checks: Checks<T>, form: T, field: string): Fault | undefined => {
  const message = checks[field]?.(form)
  return message ? { field, message } : undefined
}

/** The first thing that keeps the form from being sent. */
export const problemOf = <T>(checks: Checks<T>, form: T) =>
  Object.keys(checks)
    .map((field) => faultOf(checks, form, field))
    .find(Boolean)

/** For `focusout` around the form: tells what is wrong with the field that was left. */
export function checkLeft<T>(checks: Checks<T>, form: T, { target }: FocusEvent): void {
  const fault = target instanceof HTMLInputElement && faultOf(checks, form, target.name)
  if (fault) mark(fault)
}
