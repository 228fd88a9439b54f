import { pictureUrl } from '@/kit/picture'

/** HTML that is inserted into a page without escaping. */
export class Markup {
  constructor(readonly text: string) {}
}

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

const markupOf = (value: unknown): string =>
  value instanceof Markup
    ? value.text
    : Array.isArray(value)
      ? value.map(markupOf).join('')
      : String(value ?? '').replace(/[&<>"']/g, (sign) => SIGNS[sign])

/** Creates HTML: `markup`<td>${text}</td>``. Values are escaped, unless they are `Markup` themselves. */
export const markup = (parts: TemplateStringsArray, ...values: unknown[]) =>
  new Markup(parts.reduce((all, part, at) => all + markupOf(values[at - 1]) + part))

/** Returns the absolute URL of a picture, because printers load it from outside the app. Empty if `path` can't be a picture. */
export function pictureAddress(path: unknown): string {
  if (typeof path !== 'string' || !path) return ''
  const { href } = new URL(pictureUrl(path), location.href)
  return /^(https?:|data:image\/)/.test(href) ? href : ''
}
