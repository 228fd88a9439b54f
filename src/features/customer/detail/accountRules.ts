import type { FieldRule } from 'vant'

const KINDS = [/\d/, /[A-Za-z]/, /[!#$%^&*()_+\-=[\]{};':,.<>/?@"\\|]/]

/** Returns whether the text has 6 to 32 characters, no white space, and at least two of: digits, letters, symbols. */
export const isAccountPassword = (text: string) => /^\S{6,32}$/.test(text) && KINDS.filter((kind) => kind.test(text)).length > 1

export const isAccountName = (text: string) => /^[\u4e00-\u9fa5A-Za-z\d]{6,32}$/.test(text)

const atOnce = ['onBlur', 'onChange'] as FieldRule['trigger']

export const nameRules: FieldRule[] = [
  { required: true, message: '请输入姓名', trigger: atOnce },
  { pattern: /^.{1,20}$/, message: '长度在 1 到 20 个字符', trigger: atOnce },
]
export const loginRules: FieldRule[] = [
  { required: true, message: '请输入登录账号', trigger: atOnce },
  { validator: isAccountName, message: '需6-32位汉字/字母/数字组合', trigger: 'onSubmit' },
]
/** Only for new accounts. When an account is edited, an empty password keeps the old one. */
export const passwordRules: FieldRule[] = [
  { required: true, message: '请输入密码', trigger: atOnce },
  { pattern: /^.{6,32}$/, message: '密码长度需6-32位', trigger: atOnce },
  { validator: isAccountPassword, message: '需包含数字/字母/符号中的至少两种，长度6-32位', trigger: 'onSubmit' },
]
