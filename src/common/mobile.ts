import { narrow } from './numbers'

export const isMobile = (text: string): boolean => /^1[3-9]\d{9}$/.test(text)

/** A mobile number as it is typed or pasted: "+86 138-1234-5678" loses what is no part of it before it is cut to length. */
export const mobileOf = (text: string): string =>
  narrow(text)
    .replace(/\D/g, '')
    .replace(/^86(?=1\d{10})/, '')
    .slice(0, 11)

/**
 * A mobile number copied from a list of calls brings blanks, and signs that nobody sees. Any other text stays as it is, also
 * a code like "139-0001-00012" while it is typed.
 */
export const tidyMobile = (text: string): string =>
  /^([\s\p{Cf}]*\+86)?([\s\p{Cf}]*\d){11}[\s\p{Cf}]*$/u.test(text) && isMobile(mobileOf(text)) ? mobileOf(text) : text
