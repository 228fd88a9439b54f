import { toHalfWidth } from './numbers'

export const isMobile = (text: string): boolean => /^1[3-9]\d{9}$/.test(text)

/** Returns the digits of a typed or pasted mobile number, at most 11: "13812345678" for "+86 138-1234-5678". */
export const mobileOf = (text: string): string =>
  toHalfWidth(text)
    .replace(/\D/g, '')
    .replace(/^86(?=1\d{10})/, '')
    .slice(0, 11)

/**
 * Removes spaces and invisible characters from a mobile number that was copied from a call list. Any other text stays as it is,
 * e.g. a code like "139-0001-00012" that is still being typed.
 */
export const tidyMobile = (text: string): string =>
  /^([\s\p{Cf}]*\+86)?([\s\p{Cf}]*\d){11}[\s\p{Cf}]*$/u.test(text) && isMobile(mobileOf(text)) ? mobileOf(text) : text
