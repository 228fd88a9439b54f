import { pictureUrl } from '@/kit/picture'

/** Markup that stands on a sheet as it is. */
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

/** `markup`<td>${text}</td>``: whatever isn't markup itself is text, and escaped. */
export const markup = (parts: TemplateStringsArray, ...values: unknown[]) =>
  new Markup(parts.reduce((all, part, at) => all + markupOf(values[at - 1]) + part))

/** The whole address of a picture, as the printing machine needs it; nothing that is no picture's. */
export function pictureAddress(path: unknown): string {
  if (typeof path !== 'string' || !path) return ''
  const { href } = new URL(pictureUrl(path), location.href)
  return /^(https?:|data:image\/)/.test(href) ? href : ''
}
