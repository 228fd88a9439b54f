import DOMPurify from 'dompurify'

const allowed = {
  ALLOWED_TAGS: (
    'a abbr audio b blockquote br caption center code col colgroup dd del div dl dt em figcaption figure font h1 h2 h3 h4 h5 h6 ' +
    'hr i img ins li mark ol p pre s section small source span strike strong sub sup table tbody td tfoot th thead tr u ul video'
  ).split(' '),
  ALLOWED_ATTR: (
    'align alt bgcolor border cellpadding cellspacing color colspan controls face height href poster rowspan size src start style ' +
    'title width'
  ).split(' '),
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
}

/** Removes everything from HTML that a description must not contain. The result is for the editor. */
export const cleanRichText = (html: string): DocumentFragment =>
  DOMPurify.sanitize(html, { ...allowed, RETURN_DOM_FRAGMENT: true }) ?? document.createDocumentFragment()

/** Makes HTML from the server safe for `v-html` and fits it to the screen's width. */
export function formatRichText(html?: string | null) {
  // Editors put `<br />` between pictures, where it leaves gaps
  const withoutGaps = (html ?? '').replace(/<br\b[^>]*\/>/gi, '')
  const body = DOMPurify.sanitize(withoutGaps, { ...allowed, RETURN_DOM: true })
  if (!body) return ''

  for (const element of body.querySelectorAll<HTMLElement>('[style]')) {
    // The text must not cover the app
    element.style.removeProperty('position')
    for (const width of ['width', 'min-width', 'max-width']) {
      if (element.style.getPropertyValue(width)) element.style.setProperty(width, '100%')
    }
  }
  for (const image of body.querySelectorAll('img')) {
    image.removeAttribute('width')
    image.removeAttribute('height')
    image.setAttribute('style', 'width:100%;height:auto;display:block;margin-top:0;margin-bottom:0;')
  }
  // A link must not replace the app, where the user may have unsaved input
  for (const link of body.querySelectorAll('a')) link.target = '_blank'
  return body.innerHTML
}
