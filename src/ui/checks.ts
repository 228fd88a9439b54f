import { markFault, type Fault } from './faults'

/** The checks of a form, by field name. Each returns an error message for the user, or nothing if the field is valid. */
export type Checks<T> = Record<string, (form: T) => string | false | undefined>

const faultOf = <T>(checks: Checks<T>, form: T, field: string): Fault | undefined => {
  const message = checks[field]?.(form)
  return message ? { field, message } : undefined
}

/** Returns the first error in the form, if there is one. */
export const problemOf = <T>(checks: Checks<T>, form: T) =>
  Object.keys(checks)
    .map((field) => faultOf(checks, form, field))
    .find(Boolean)

/** Handles `focusout` of the form: shows the error of the field that was left. */
export function checkLeftField<T>(checks: Checks<T>, form: T, { target }: FocusEvent): void {
  const fault = target instanceof HTMLInputElement && faultOf(checks, form, target.name)
  if (fault) markFault(fault)
}
