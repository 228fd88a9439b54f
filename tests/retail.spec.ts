import { agree, button, expect, test, toastOf, top } from './fixture'

test('a new store is saved with its address, map position, warehouse and delivery area', async ({ demo, page, context }) => {
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 28.189708, longitude: 112.937955 })
  await demo.open('pages/shop/shop-list/index')
  await button(page, '新增门店').tap()
  const form = top(page)
  await form.getByPlaceholder('请输入门店名称（限20字）').fill('丰禾生鲜（岳麓山店）')
  await form.getByPlaceholder('请输入联系人（限32字）').fill('周敏')
  await form.getByPlaceholder('请输入11位手机号').fill('13800138000')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请选择省市区')

  await form.getByText('请选择所在省市区').tap()
  await expect(button(page, '北京市').first()).toBeVisible()
  await button(page, '确定').tap()
  await expect(page.getByRole('dialog')).toBeHidden()
  await form.getByPlaceholder('请输入详细地址').fill('麓山南路186号')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请在地图上选择门店位置')

  // Opening the map without confirming a place doesn't choose one.
  await button(page, '在地图上选择').tap()
  await expect(page.getByRole('button', { pressed: true })).toContainText('岳麓山东门')
  await page.goBack()
  await expect(toastOf(page)).toHaveText('选择地址失败')
  await button(page, '在地图上选择').tap()
  await expect(page.getByRole('button', { pressed: true })).toContainText('岳麓山东门')
  await button(page, '确定').tap()
  await expect(form.getByPlaceholder('请输入详细地址')).toHaveValue('麓山南路186号岳麓山东门')
  await form.getByPlaceholder('请输入详细地址').fill('麓山南路186号岳麓山东门2楼')

  await form.getByText('线下门店').tap()
  await form.getByText('请选择仓库').tap()
  await top(page).getByText('冷链仓').tap()
  await button(page, '设置').tap()
  await top(page).getByRole('switch', { name: '商家自配:' }).tap()
  await expect(top(page).getByRole('switch', { name: '即时配:' })).toBeDisabled()
  await top(page).getByLabel('起送金额').fill('12345')
  await top(page).getByRole('button', { name: '划分方式:' }).tap()
  await top(page).getByPlaceholder('请输入配送范围').fill('6')
  await button(page, '确定').tap()
  // The phone kills the app. Both open forms keep their input.
  await page.reload()
  await expect(top(page).getByText('按半径（6km以内）')).toBeVisible()
  await button(page, '确定').tap()
  await button(page, '保存').tap()

  await expect(top(page).getByText('丰禾生鲜（岳麓山店）')).toBeAttached()
  expect(demo.shop.retailStores.at(-1)).toMatchObject({
    retail_store_name: '丰禾生鲜（岳麓山店）',
    detail_address: '麓山南路186号岳麓山东门2楼',
    latitude: expect.closeTo(28.1862, 3),
    longitude: expect.closeTo(112.9434, 3),
    city_name: '长沙市',
    warehouse_id: demo.shop.warehouses.find((row) => row.name === '冷链仓')!.warehouse_id,
    delivery_method: [1],
    delivery_radius: 6,
    min_order_amount: '9999',
    retail_store_type: ['2'],
  })
})

test('editing a store keeps its couriers, and its switch stays on if the server refuses to switch it off', async ({ demo, page }) => {
  const [store] = demo.shop.retailStores
  const used = () => Object.values(store.service_provider).map((row) => row.status)
  const before = used()
  expect(new Set(before).size).toBe(2)
  await demo.open('pages/shop/shop-list/index')
  await button(page, '编辑').first().tap()
  await top(page).getByPlaceholder('请输入联系人（限32字）').fill('刘晓')
  await button(page, '保存').tap()
  await expect(top(page).getByText('联系人：刘晓')).toBeVisible()
  expect(used()).toEqual(before)

  const enabled = top(page).getByRole('switch', { name: `启用${store.retail_store_name}` })
  await page.route('**/editRetailStoreStatus', (route) => route.fulfill({ json: { code: 500, msg: '门店还有未完成的订单', data: null } }), {
    times: 1,
  })
  await enabled.tap()
  await expect(toastOf(page)).toHaveText('门店还有未完成的订单')
  await expect(enabled).toBeChecked()
  await enabled.tap()
  await expect(enabled).not.toBeChecked()
  expect(store.status).toBe(-1)
})

test('goods ticked in several searches are added to a store together, and taken off sale together', async ({ demo, page }) => {
  const { retail_store_id, retail_store_name } = demo.shop.retailStores[3]
  demo.shop.storeItems = demo.shop.storeItems.filter((row) => row.retail_store_id !== retail_store_id)
  const [first, second] = demo.shop.goods.filter((row) => demo.shop.retailItems.some((entry) => entry.item_id === row.item_id))
  const sold = () => demo.shop.storeItems.filter((row) => row.retail_store_id === retail_store_id)
  await demo.open(
    `pages/shop/shop-list/goods/index?retail_store_id=${retail_store_id}&retail_store_name=${encodeURIComponent(retail_store_name)}`,
  )
  await button(page, '关联商品').tap()
  await expect(top(page).getByText('选择商品')).toBeVisible()
  demo.delay = 300
  for (const { title, item_sn } of [first, second]) {
    await top(page).getByPlaceholder('搜索商品名称/商品编码/商品条码').fill(item_sn)
    await expect(top(page).getByRole('article')).toHaveCount(1)
    await top(page).getByText(title).tap()
  }
  // The second goods aren't in the catalogue of the stores yet, so they are added there, too. After a refusal, both stay ticked.
  demo.shop.retailItems = demo.shop.retailItems.filter((row) => row.item_id !== second.item_id)
  await page.route('**/retailStoreRelevancyItem', (route) => route.fulfill({ json: { code: 500, msg: '商品已下架', data: null } }), {
    times: 1,
  })
  for (const text of ['商品已下架', '已关联2项商品']) {
    await expect(top(page).getByText('已选2项商品')).toBeVisible()
    await button(page, '确定').tap()
    await agree(page)
    await expect(toastOf(page)).toHaveText(text)
  }
  expect(demo.shop.retailItems.at(-1)!.item_id).toBe(second.item_id)
  await expect(top(page).getByText(second.title)).toBeVisible()
  expect(
    sold()
      .map((row) => row.item_id)
      .sort(),
  ).toEqual([first.item_id, second.item_id].sort())

  await button(page, '批量操作').tap()
  for (const { title } of [first, second]) await top(page).getByText(title).tap()
  await button(page, '上下架').tap()
  await page.getByRole('radio', { name: '下架', exact: true }).tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('下架成功')
  expect(sold().map((row) => row.status)).toEqual([-1, -1])
})

test('a store administrator’s new password must be typed twice, and is cleared when the popup closes', async ({ demo, page }) => {
  const [admin] = demo.shop.storeAdmins
  await demo.open(`pages/shop/shop-admin/shop-admin-add/index?retail_manage_id=${admin.retail_manage_id}`)
  const open = () => top(page).getByText('重置密码').first().tap()
  await open()
  await page.getByPlaceholder('请输入新密码').fill('fenghe88')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('两次密码不一致')
  await page.goBack()
  await open()
  await expect(page.getByPlaceholder('请输入新密码')).toHaveValue('')
  for (const field of ['请输入新密码', '请再次输入新密码']) await page.getByPlaceholder(field).fill('fenghe88')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('密码已重置')
  expect(admin.password).toMatch(/^\w+:\w+$/)
})

test('a retail order loads its data in parallel, and links to its return, payments and courier', async ({ demo, page }) => {
  const { retailOrders, retailReturns, freight } = demo.shop
  const back = retailReturns.find(
    (row) => row.status === 50 && retailOrders.some((order) => order.retail_order_id === row.retail_order_id),
  )!
  const order = retailOrders.find((row) => row.retail_order_id === back.retail_order_id)!
  Object.assign(order, {
    retail_ship_type: 2,
    retail_ship_status: 5,
    intra_code: 'FEILU',
    courier_name: '曾凡',
    courier_mobile: '15974120331',
  })
  freight.push({ ...freight[0], retail_order_id: order.retail_order_id })
  const asked: number[] = []
  page.on('request', (request) => request.url().includes('/retailOrder/') && asked.push(Date.now()))
  demo.delay = 400
  await demo.open(`pages/shop/order/order-detail/index?id=${order.retail_order_id}`)
  await expect(top(page).getByText('收款记录')).toBeVisible()
  expect(asked).toHaveLength(4)
  expect(asked.at(-1)! - asked[0]).toBeLessThan(300)
  demo.delay = 0

  await top(page).getByText('收款记录').tap()
  await expect(top(page).getByText('微信支付').first()).toBeVisible()
  await expect(button(page, '添加收款')).toBeHidden()
  await page.goBack()
  await top(page).getByText('配送信息').tap()
  await expect(top(page).getByText('曾凡 15974120331')).toBeVisible()
  await button(page, '查看地图').tap()
  await expect(top(page).locator('iframe').contentFrame().getByText('收货地址')).toBeVisible()
  await expect(top(page).locator('iframe')).toHaveAttribute('sandbox', 'allow-scripts')
  await page.goBack()
  await expect(top(page).getByText('曾凡 15974120331')).toBeVisible()
  // On a host of its own, the courier service's page can use its storage.
  const map_url = 'https://courier.example/'
  const body = '<script>localStorage.place = "Rider"; document.write(localStorage.place)</script>'
  await page.route('**/getDeliveryRouteMap*', (route) => route.fulfill({ json: { code: 0, msg: '', data: { map_url } } }))
  await page.route(map_url, (route) => route.fulfill({ contentType: 'text/html', body }))
  await button(page, '查看地图').tap()
  await expect(top(page).locator('iframe').contentFrame().getByText('Rider')).toBeVisible()
  await page.goBack()
  await expect(top(page).getByText('曾凡 15974120331')).toBeVisible()
  await page.goBack()

  await button(page, back.return_order_sn).tap()
  await expect(top(page).getByText('退单详情')).toBeVisible()
  await top(page).getByText('退款记录').tap()
  await expect(top(page).getByText('原路退回')).toBeVisible()
})

test('a range by 记账日期 is sent without times, and a reset goes back to the default kind of date', async ({ demo, page }) => {
  const queries: URLSearchParams[] = []
  page.on('request', (request) => request.url().includes('/retailReturnOrder/index') && queries.push(new URL(request.url()).searchParams))
  await demo.open('pages/shop/return-order/index')
  await button(page, '本月').tap()
  await button(page, '记账日期').tap()
  await expect.poll(() => queries.at(-1)?.get('time_type')).toBe('2')
  expect(queries.at(-1)!.get('end')).toMatch(/^\d{4}-\d\d-\d\d$/)
  await button(page, '近3个月').tap()
  await expect(top(page).getByRole('article').first()).toBeVisible()
  await button(page, '筛选').tap()
  await button(page, '重置').tap()
  await expect.poll(() => queries.at(-1)?.get('time_type')).toBe('1')
  expect(queries.at(-1)!.get('end')).toMatch(/23:59:59$/)
})
