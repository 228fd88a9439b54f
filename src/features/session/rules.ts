export const PASSWORD_RULE = '请输入6-32位的数字、字母或特殊字符至少两种组合的密码'

/** Returns whether the text has 6 to 32 characters, no white space or Chinese, and at least two of: digits, letters, others. */
export function isPassword(text: string): boolean {
  const kinds = [/\d/, /[A-Za-z]/, /[^\dA-Za-z]/].filter((kind) => kind.test(text))
  return text.length >= 6 && text.length <= 32 && kinds.length >= 2 && !/[\s\u4e00-\u9fa5]/.test(text)
}
