import { randomInt, randomUUID } from 'node:crypto'
import { isMobile } from '@/common/mobile'
import * as baseApi from '@/features/session/base.api'
import * as homeApi from '@/features/session/home.api'
import * as loginApi from '@/features/session/login.api'
import { isPassword, PASSWORD_RULE } from '@/features/session/rules'
import type { ManageInfo } from '@/features/session/session'
import { taskInfo } from '../media/tasks'
import { regions } from '../place/regions'
import { createRoutes, done, Refusal, type ServerRoute } from '../handlers'
import { localTime, type Shop, type Staff, type World } from '../world'
import { poster } from './poster'
import { menuOf } from './rights'
import { sendSecurityCode } from './securityCode'
import { checkCode, sendCode } from './sms'
import { countTodos } from './todo'

export const sessionRoutes: ServerRoute[] = [
  ...createRoutes(
    loginApi,
    {
      login(form, { world }) {
        const found =
          form.type === 2
            ? (checkSms(world, form.mobile, form.sms_code) ?? accountsByMobile(world, form.mobile))
            : allAccounts(world).filter(({ staff }) => staff.username === form.username && staff.password === form.password)
        const account = found.find(({ staff }) => staff.status === 1)
        if (!account) throw new Refusal(form.type === 2 ? '该手机号未绑定账号' : found.length ? '账号已停用' : '账号或密码错误')
        return { token: signIn(world, account.staff), switchover: { count: accountsOfPerson(world, account.staff).length } }
      },
      captcha(_, { world }) {
        const key = randomUUID()
        const answer = String(randomInt(1000, 10000))
        world.captchas = { ...Object.fromEntries(Object.entries(world.captchas).slice(-200)), [key]: answer }
        return { key, img: captchaPicture(answer) }
      },
      smsCaptcha: (form, { world }) => sendSms(world, form),
      smsCode: (form, { world }) => sendSms(world, form),
      loginOut(_, { world, token }) {
        delete world.sessions[token]
        return null
      },
      editPassword({ password, new_password, confirm_password }, { world, staff, token }) {
        if (staff.password !== password) throw new Refusal('旧密码错误')
        setPassword(staff, new_password, confirm_password)
        signOut(world, staff, token)
        return null
      },
      switchoverList: (_, { world, staff }) => ({
        list: accountsOfPerson(world, staff).map((account) => ({
          manage_id: account.staff.manage_id,
          shop_name: account.shop.info.shop_name,
          username: account.staff.username,
          true_name: account.staff.true_name,
          type: account.staff.type,
        })),
      }),
      switchoverManage({ manage_id }, { world, staff, token }) {
        const account = accountsOfPerson(world, staff).find((row) => row.staff.manage_id === manage_id)
        if (!account) throw new Refusal('该账号未绑定您的手机号')
        delete world.sessions[token]
        return { token: signIn(world, account.staff) }
      },
      removeBind({ manage_id }, { world, staff }) {
        const account = accountsOfPerson(world, staff).find((row) => row.staff.manage_id === manage_id)
        if (!account) throw new Refusal('该账号未绑定您的手机号')
        account.staff.is_bind_mobile = -1
        return done('解除绑定成功')
      },
    },
    ['login', 'captcha', 'smsCaptcha'],
  ),
  ...createRoutes(
    baseApi,
    {
      hostConfig: () => ({ name: 'Varnelo' }),
      lastVersion: () => ({ internal_version_sn: 448, must_update: -1, package_type: 1, download_url: '' }),
      getAreaList: () => regions,
      exportInfoData: taskInfo,
      shopOrderConfig: (_, { shop }) => shop.orderSettings.config,
      shipMoney: (_, { shop }) => ({ ship_config: shop.orderSettings.ship }),
      salesmanImgCode: ({ manage_id }, call) => poster(call, manage_id, '#0052ff', '扫码下单，送货上门', 'order'),
      shopImgCode: ({ manage_id }, call) => poster(call, manage_id, '#ff6c00', '新客户注册有礼', 'register'),
      thirdPartyAuthInfo: (_, { shop }) => shop.orderSettings.channels,
      bindCDB({ device_id }, { world, shop }) {
        if (!device_id) throw new Refusal('请扫描设备编号')
        const owner = world.devices[device_id]
        if (owner && owner !== shop.info.shop_id) throw new Refusal('该设备已绑定其他店铺，请联系该店铺解除绑定')
        if (owner) throw new Refusal('该设备已绑定本店铺，是否解除绑定？', 1012)
        world.devices[device_id] = shop.info.shop_id
        return null
      },
      unBindCDB({ device_id }, { world, shop }) {
        if (world.devices[device_id] !== shop.info.shop_id) throw new Refusal('该设备已绑定其他店铺，请联系该店铺解除绑定')
        delete world.devices[device_id]
        return null
      },
      sendExcelCode: ({ mobile }, call) => sendSecurityCode(call, mobile),
      verifyMobile({ mobile, code }, { world, staff }) {
        bindMobileNumber(world, staff, mobile, code)
        return done('绑定成功')
      },
    },
    ['lastVersion'],
  ),
  ...createRoutes(homeApi, {
    manageInfo: (_, { shop, staff }) => recordOf(shop, staff),
    homeIndex: () => ({
      server_user: { mobile: '4000000000', wechat: 'varnelo-help', wechat_qrcode: '/v3/pictures/code/varnelo-help.svg' },
    }),
    homeTodo: (_, call) => countTodos(call),
  }),
]

interface Account {
  shop: Shop
  staff: Staff
}

const allAccounts = (world: World): Account[] => world.shops.flatMap((shop) => shop.staff.map((staff) => ({ shop, staff })))

const accountsByMobile = (world: World, mobile: string): Account[] =>
  allAccounts(world).filter(({ staff }) => staff.mobile === mobile && staff.is_bind_mobile === 1 && staff.status === 1)

/** Returns all accounts with the same mobile number. Only a number that was bound by code proves that they belong to the same person. */
const accountsOfPerson = (world: World, staff: Staff): Account[] =>
  staff.is_bind_mobile === 1 ? accountsByMobile(world, staff.mobile) : []

export function setPassword(staff: Staff, password: string, confirmed: string): void {
  if (password !== confirmed) throw new Refusal('两次密码输入不一致')
  if (!isPassword(password)) throw new Refusal(PASSWORD_RULE)
  staff.password = password
}

/** Ends all sessions of an account, for example after a phone was lost. The session with `keptToken` stays. */
export function signOut({ sessions }: World, { manage_id }: Staff, keptToken?: string): void {
  for (const token of Object.keys(sessions)) if (sessions[token] === manage_id && token !== keptToken) delete sessions[token]
}

function signIn(world: World, staff: Staff): string {
  const token = randomUUID()
  world.sessions[token] = staff.manage_id
  const shop = world.shops.find((row) => row.staff.includes(staff))!
  shop.logins.unshift({ manage_id: staff.manage_id, created: localTime(), address: '本机', ip: '127.0.0.1' })
  return token
}

function sendSms(world: World, { mobile, code, key }: { mobile: string; code: string; key: string }): null {
  if (!isMobile(mobile)) throw new Refusal('手机号格式不对')
  const answer = world.captchas[key]
  if (!answer || answer !== String(code)) throw new Refusal('图形验证码错误')
  sendCode(world, mobile, mobile, 6)
  return null
}

export function bindMobileNumber(world: World, staff: Staff, mobile: string, code: string): void {
  checkSms(world, mobile, code)
  Object.assign(staff, { mobile, is_bind_mobile: 1, is_check_mobile: 1 })
}

/** Refuses a wrong code. The right one can't be used again. */
export function checkSms(world: World, mobile: string, code: string): undefined {
  checkCode(world, mobile, code)()
}

function captchaPicture(answer: string): string {
  const digits = [...answer].map(
    (digit, index) =>
      `<text x="${14 + index * 24}" y="29" font-size="26" transform="rotate(${randomInt(-18, 18)} ${20 + index * 24} 22)" fill="#3366aa">${digit}</text>`,
  )
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="110" height="40"><rect width="110" height="40" fill="#eef2fa"/><path d="M0 ${randomInt(8, 32)} Q55 ${randomInt(0, 40)} 110 ${randomInt(8, 32)}" stroke="#99b" fill="none"/><g font-family="monospace" font-weight="bold">${digits.join('')}</g></svg>`
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}

function recordOf(shop: Shop, staff: Staff): ManageInfo {
  const role = shop.roles.find((row) => row.role_id === staff.role_id)
  return {
    info: {
      manage_id: staff.manage_id,
      shop_id: shop.info.shop_id,
      type: staff.type,
      username: staff.username,
      true_name: staff.true_name,
      mobile: staff.mobile,
      is_salesman: staff.is_salesman,
      is_admin: staff.is_admin,
      is_manager: staff.is_manager,
      is_bind_mobile: staff.is_bind_mobile,
      is_check_mobile: staff.is_check_mobile ?? 1,
      department_id: staff.department_id,
      department_name: shop.departments.find((row) => row.department_id === staff.department_id)?.name,
      role_name: role?.name,
      email: staff.email,
      qq: staff.qq,
      weixin_num: staff.weixin_num,
    },
    shop: shop.info,
    ...(role && { role: { home_data: role.home_data, todo: role.todo } }),
    menu: role ? menuOf(role.purview) : [],
    admin_info: { admin_mobile: shop.info.admin_mobile },
  }
}
