import * as shopApi from '@/features/settings/shop.api'
import type { BusinessTime, Hours, ShopBase, WarningNotice } from '@/features/settings/shop.api'
import { createRoutes, done, Refusal, withRight, type Handlers, type ServerRoute } from '../handlers'
import type { Shop } from '../world'

export interface ShopTables {
  contact: Omit<ShopBase, 'shop_name' | 'shop_logo'>
  businessTime: BusinessTime
  warningNotice: WarningNotice
}

const CONTACT = ['customer_phone', 'company_mobile', 'company_name', 'company_address'] as const
const TIME = /^(([01]\d|2[0-3]):[0-5]\d:[0-5]\d)?$/

const isOneOf = (value: unknown, ...allowed: number[]) => allowed.includes(value as number)

function checkHours(set: Record<string, Hours>, keys: string[]): Record<string, Hours> {
  return Object.fromEntries(
    keys.map((key) => {
      const { start, end } = set[key]
      if (!TIME.test(start) || !TIME.test(end)) throw new Refusal('营业时间不正确')
      return [key, { start, end }]
    }),
  )
}

const { warningNotice, editWarningNotice, ...open }: Handlers<typeof shopApi> = {
  shopBaseList: (_, { shop }) => ({ shop_name: shop.info.shop_name, shop_logo: shop.info.shop_logo, ...shop.contact }),
  editShopBase({ shop_name, shop_logo, ...contact }, { shop }) {
    if (!shop_name.trim()) throw new Refusal('请输入店铺名称')
    Object.assign(shop.info, { shop_name: shop_name.trim(), shop_logo: String(shop_logo ?? '') })
    for (const field of CONTACT) shop.contact[field] = String(contact[field] ?? '')
    return done('保存成功')
  },
  shopBusinessTime: (_, { shop }) => shop.businessTime,
  editBusinessTime({ shop_open_status, open_status, open_time_type, open_weekday, open_time }, { shop }) {
    if (!isOneOf(shop_open_status, 0, 1) || !isOneOf(open_status, 0, 1) || !isOneOf(open_time_type, 1, 2))
      throw new Refusal('营业设置不正确')
    shop.businessTime = {
      shop_open_status,
      open_status,
      open_time_type,
      open_weekday: checkHours(open_weekday, WEEKDAYS),
      open_time: checkHours(open_time, SPANS),
    }
    return done('保存成功')
  },
  warningNotice: (_, { shop }) => shop.warningNotice,
  editWarningNotice(form, { shop }) {
    const {
      wholesaler_warning_status: status,
      wholesaler_warning_method: ways,
      wholesaler_warning_user_type: people,
      wholesaler_warning_time: time,
    } = form
    if (
      !isOneOf(status, 1, -1) ||
      ways.some((way) => !isOneOf(way, 1, 2)) ||
      people.some((type) => !isOneOf(type, 1, 2, 3)) ||
      !TIME.test(time && `${time}:00`)
    )
      throw new Refusal('预警设置不正确')
    shop.warningNotice = {
      wholesaler_warning_status: status,
      wholesaler_warning_method: ways,
      wholesaler_warning_user_type: people,
      wholesaler_warning_time: time,
    }
    return done('保存成功')
  },
}

export const shopRoutes: ServerRoute[] = createRoutes(shopApi, {
  ...open,
  ...withRight('warning_notice', { warningNotice, editWarningNotice }),
})

const WEEKDAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']
const SPANS = ['One', 'Two', 'Three']

export function shopTables(shop: Shop): ShopTables {
  const hours = (keys: string[], times: [string, string][]) =>
    Object.fromEntries(keys.map((key, index) => [key, { start: times[index]?.[0] ?? '', end: times[index]?.[1] ?? '' }]))
  return {
    contact: {
      customer_phone: '4008201234',
      company_mobile: '073188001234',
      company_name: shop.staff[0].true_name,
      company_address: '湖南省长沙市雨花区红星批发市场3栋12号',
    },
    businessTime: {
      shop_open_status: 1,
      open_status: 1,
      open_time_type: 1,
      open_weekday: hours(WEEKDAYS, [...Array<[string, string]>(5).fill(['07:30:00', '18:00:00']), ['08:00:00', '12:00:00']]),
      open_time: hours(SPANS, [
        ['06:00:00', '11:30:00'],
        ['14:00:00', '18:30:00'],
      ]),
    },
    warningNotice: {
      wholesaler_warning_status: 1,
      wholesaler_warning_method: [1],
      wholesaler_warning_user_type: [1, 3],
      wholesaler_warning_time: '09:30',
    },
  }
}
