const NUMERALS = '零壹贰叁肆伍陆柒捌玖'
const PLACES = ['', '拾', '佰', '仟']
const GROUPS = ['', '万', '亿', '兆']
const PARTS = ['角', '分', '毫', '厘']

/** Returns an amount of money in Chinese capital numerals, as on receipts: 1010 as "壹仟零壹拾元整", or '' if it is too large. */
export function changeNumMoneyToChinese(amount: unknown): string {
  const value = Number(amount) || 0
  if (Math.abs(value) >= 9e15) return ''
  const [whole, parts = ''] = String(Math.abs(value)).split('.')
  const text =
    wholeText(whole) + Array.from(parts.slice(0, 4), (digit, at) => (digit === '0' ? '' : NUMERALS[Number(digit)] + PARTS[at])).join('')
  return (value < 0 ? '负 ' : '') + (text ? text + (parts ? '' : '整') : '零元整')
}

function wholeText(digits: string): string {
  if (digits === '0') return ''
  let zeros = 0
  let text = ''
  for (const [at, digit] of [...digits].entries()) {
    const place = digits.length - 1 - at
    if (digit === '0') zeros++
    else {
      text += (zeros ? '零' : '') + NUMERALS[Number(digit)] + PLACES[place % 4]
      zeros = 0
    }
    if (place % 4 === 0 && zeros < 4) text += GROUPS[place / 4]
  }
  return `${text}元`
}
