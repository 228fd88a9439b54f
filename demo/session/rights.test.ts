import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { routes } from '../routes'
import { seed } from '../seed'
import { supplier } from '../server'
import { allTags } from './rights'

const world = seed()
const app = supplier(() => world)

/** Routes that are open to all staff, whatever their rights. */
const OPEN = Object.values({
  'their own account': `
    /manage/login /manage/captcha /manage/smsCaptcha /manage/smsCode /manage/loginOut /manage/password /manage/switchoverList
    /manage/switchoverManage /manage/removeBind /manage/verifyMobile /manage/checkMobile /manage/manageInfo /common/sendExcelCode
    /appVersion/lastVersion`,
  'the first tab and the workbench': `
    /home/index /home/todo /home/indexBusiness /home/indexOverview /home/indexAppData /home/manageInfoSearch
    /home/performanceStatisticsInfo /home/attractMoneyInfo /home/attractRule /attract/getAttractConfig /shop/bindCDB /shop/unBindCDB`,
  'notices, feedback, files': `
    /manage/workerNoticeList /manage/workerNoticeInfo /manage/workerNoticeNum /opinionFeedback/opinionList
    /opinionFeedback/opinionAdd /opinionFeedback/opinionDetails /task/info /upload/image /upload/imageSpace /upload/video
    /upload/spaceGroupList /upload/spaceAll /item/itemImageList`,
  'the shop and its settings': `
    /shop/shopBaseList /shop/editShopBase /shop/shopBusinessTime /shop/editBusinessTime /shop/smsPayLog /shop/smsOrderList
    /shop/smsStageList /shop/smsPay /manage/hostConfig /shop/orderConfig /shop/shipMoney /shop/thirdPartyAuthInfo /shop/moneyInfo
    /shop/itemRelated /shop/orderSplitInfo /shop/orderSaleStock /shop/getInvoiceInfo /shop/deliveryStyle /shop/stock
    /shop/mobileQrCode /shop/wechatAppQrCode /shop/getQrBase /visitTask/config /wholesaler/fieldWholesaler /item/fieldItem
    /order/fieldOrder /order/fieldOrderItemSkuList`,
  'what documents choose from': `
    /manage/workerList /salesman/index /shop/departmentList /shop/roleList /common/areaList /carry/carryList
    /wholesaler/getLevelList /wholesaler/getMarkList /wholesaler/getAreaList /unit/allList /brand/allList /category/index
    /item/itemLabelList /warehouse/index /warehouse/getWarehouseList /supplier/index /account/paymentMethod /account/allList
    /deposit/allList /shipper/index /express/index /expressSheet/list /returnOrder/returnOrderRemarkList
    /statistics/performancePeriodList /printTemplate/getTemplateList /printTemplate/getTemplate /shop/networkPrinterList
    /shop/networkPrinterDevice /shop/cloudPrinterTemplate /shop/cloudPrintTemplateList`,
  'what only reckons for a document under entry': `
    /order/orderPrice /order/getGiftItem /shop/freight /order/addressParse /inventory/inventoryCheck`,
}).flatMap((paths) => paths.trim().split(/\s+/))

/** Returns those of the paths that answer a staff member who has only the rights in `purview`. */
async function openTo(purview: string[], paths: string[]): Promise<string[]> {
  const [{ staff, roles }] = world.shops
  const member = staff.find((row) => row.username === 'norole')!
  const visitor = roles.find((row) => row.name === '访客')!
  member.role_id = visitor.role_id
  visitor.purview = purview
  world.sessions.norole = member.manage_id
  const open: string[] = []
  for (const { method, path } of routes.filter((route) => paths.includes(route.path))) {
    const body = method === 'POST' ? '{}' : undefined
    const reply = await app.request(`/v3/manageApp${path}`, { method, body, headers: { authorization: 'norole' } })
    if ((await reply.json()).msg !== '没有权限') open.push(path)
  }
  return open
}

test('staff without a right are refused before their request is read', async () => {
  const guarded = routes.map(({ path }) => path).filter((path) => !OPEN.includes(path))
  expect(
    await openTo([], guarded),
    'These routes answer staff without any right. Put withRight(…) around their handlers, with the rights of all pages that call them; ' +
      'what is meant for everybody belongs in OPEN',
  ).toEqual([])
})

test.each([
  ['stock_inventory', '/stock/stockInfo', '/stock/stockVoucherList', '/stock/stockPrintInfo', '/stockout/stockoutVoucherList'],
  ['procurement_list', '/purchasereturn/purchaseReturnInfo'],
  ['purchase_return_list', '/purchase/purchaseShow', '/purchase/purchasePayLogInfo'],
  ['add_purchase_return', '/purchasereturn/PurchaseList', '/purchasereturn/getPurchaseItems'],
  ['order_list', '/returnOrder/returnCreate', '/shipBill/list', '/shipBill/stock'],
  ['wholesaler_register', '/wholesaler/index'],
  ['wholesaler_list', '/wholesaler/edit'],
  ['follow_up_record', '/address/addAddress'],
  ['market_attract', '/item/itemSkuList'],
  ['storeManage', '/item/show'],
])('the right %s allows all requests of its pages and of the pages that they open', async (right, ...paths) => {
  expect((await openTo([right], paths)).sort()).toEqual(paths.sort())
})

test('the administrator has every right that the app asks for', () => {
  const asking = /(?:mayDo|hasRight|withRight)\('(\w+)'|\bright(?:: |=)['"]([a-z_]+)['"]|\bapp\('[^']+', '(\w+)'/g
  const asked = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(ts|vue)$/.test(file))
    .flatMap((file) => [...readFileSync(`src/${file}`, 'utf8').matchAll(asking)].map((found) => found.slice(1).find(Boolean)!))
  expect(asked).toContain('order_list')
  const known = allTags()
  expect([...new Set(asked)].filter((tag) => !known.includes(tag))).toEqual([])
})
