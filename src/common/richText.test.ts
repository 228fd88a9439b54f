// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { formatRichText } from './richText'

const picture = 'style="width:100%;height:auto;display:block;margin-top:0;margin-bottom:0;"'

test.each([
  ['pictures fill the width', `<IMG src="a.png" width='900' height="20" style="width: 900px">`, `<img src="a.png" ${picture}>`],
  ['wide blocks shrink', '<p style="color: red; width: 900px">x</p>', '<p style="color: red; width: 100%;">x</p>'],
  ['borders keep their width', '<p style="border-width: 2px;">x</p>', '<p style="border-width: 2px;">x</p>'],
  ['closed line breaks go, open ones stay', 'a<br />b<br>c', 'ab<br>c'],
  ['links leave the app open', '<a href="https://a.cn">x</a>', '<a href="https://a.cn" target="_blank">x</a>'],
  ['scripts', '<img src=x onerror=alert(1)><script>alert(1)</script><svg onload=alert(1)>', `<img src="x" ${picture}>`],
  ['script links', '<a href="java\tscript:alert(1)">x</a>', '<a target="_blank">x</a>'],
  ['a tag within an attribute', '<b title="<img x=&quot;onclick=alert(1)>">x</b>', '<b title="<img x=&quot;onclick=alert(1)>">x</b>'],
  [
    'what would change the app around it',
    '<style>*{display:none}</style><form><input></form><p style="position: fixed">x</p>',
    '<p style="">x</p>',
  ],
  ['nothing', undefined, ''],
])('HTML from the server is made safe and fitted to the screen: %s', (_, html, expected) => expect(formatRichText(html)).toBe(expected))
