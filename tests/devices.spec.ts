import { wholeBrowser } from '../playwright.config'
import { agree, button, connect, expect, test, toastOf } from './fixture'

test.use({ launchOptions: { ...wholeBrowser, args: ['--enable-features=WebBluetooth'] } })

const PRINTERS = 'pages/home/blue-tooth/index'

test('a printer prints a test page at the chosen paper width, and keeps its settings after a reload', async ({ demo, page }) => {
  await demo.open(PRINTERS)
  await connect(page, 'MPT-80')
  await button(page, '连接测试').tap()
  await expect.poll(() => demo.printed('MPT-80').at(-1)).toBe('-'.repeat(48))
  expect(demo.printed('MPT-80')[0]).toBe('Varnelo订货')

  await button(page, '打印设置').tap()
  await page.getByRole('radio', { name: '58mm' }).tap()
  await button(page, '确定').tap()
  await button(page, '连接测试').tap()
  await expect.poll(() => demo.printed('MPT-80')).toContain('-'.repeat(32))

  await page.reload()
  await button(page, '连接').tap()
  await page.getByRole('dialog').getByRole('button', { name: 'MPT-80' }).tap()
  await button(page, '打印设置').tap()
  await expect(page.getByRole('radio', { name: '58mm' })).toBeChecked()
})

test('each printer has its own settings, and a lost connection is reported', async ({ demo, page }) => {
  await demo.open(PRINTERS)
  await connect(page, 'MPT-80')
  await button(page, '断开').tap()
  await connect(page, 'TQ200B-60')
  await button(page, '打印设置').tap()
  await expect(page.getByRole('radio', { name: 'CPCL' })).toBeChecked()
  await expect(page.getByRole('radio', { name: '标签' })).toBeChecked()
  await button(page, '取消').tap()

  demo.switch('TQ200B-60', false)
  await expect(page.getByRole('alertdialog')).toContainText('打印设备已断开连接，请重新连接！')
  await agree(page)
  await expect(page.getByText('已配对的设备')).toBeHidden()
  await page.getByText('TQ200B-60').locator('xpath=../..').getByRole('button').tap()
  await expect(toastOf(page)).toHaveText('连接蓝牙失败')
  await expect(page.getByText('连接中...')).toBeHidden()
})

test('a connected scale shows the current weight', async ({ demo, page }) => {
  demo.world.weight = '12.35'
  await demo.open('pages/sorting/bluetoothScaleSetting/index')
  await connect(page, 'SCALE-30')
  await button(page, '连接测试').tap()
  await expect(page.getByText('12.35')).toBeVisible()
  demo.world.weight = '3.5'
  await expect(page.getByText('3.5', { exact: true })).toBeVisible()
})

test('printing over the browser’s Bluetooth sends smaller packets when the printer refuses large ones', async ({
  demo,
  page,
  context,
  browser,
}) => {
  const [address, service, characteristic] = [
    '09:09:09:09:09:09',
    '000018f0-0000-1000-8000-00805f9b34fb',
    '00002af1-0000-1000-8000-00805f9b34fb',
  ]
  const air = await browser.newBrowserCDPSession()
  const tab = await context.newCDPSession(page)
  // Playwright's types don't know this part of the protocol.
  const send = (name: string, params: object = {}, session = air) =>
    (session.send as (name: string, params: object) => Promise<any>)(name, params)
  const on = (name: string, take: (event: any) => unknown, session = air) =>
    (session.on as (name: string, take: (event: any) => unknown) => void)(name, take)

  const pieces: Buffer[] = []
  on('BluetoothEmulation.gattOperationReceived', ({ type }) =>
    send('BluetoothEmulation.simulateGATTOperationResponse', { address, type, code: 0 }),
  )
  on('BluetoothEmulation.characteristicOperationReceived', ({ characteristicId, type, data }) => {
    const piece = Buffer.from(data, 'base64')
    const isTaken = piece.length <= 20
    if (isTaken) pieces.push(piece)
    void send('BluetoothEmulation.simulateCharacteristicOperationResponse', { characteristicId, type, code: isTaken ? 0 : 0x0d })
  })
  await send('BluetoothEmulation.enable', { state: 'powered-on', leSupported: true })
  await send('BluetoothEmulation.simulatePreconnectedPeripheral', {
    address,
    name: 'HM-A300',
    manufacturerData: [],
    knownServiceUuids: [service],
  })
  const { serviceId } = await send('BluetoothEmulation.addService', { address, serviceUuid: service })
  await send('BluetoothEmulation.addCharacteristic', { serviceId, characteristicUuid: characteristic, properties: { write: true } })

  await demo.open(PRINTERS)
  // Chromium sends its list of devices again and again, but doesn't cope with a second answer.
  let isAnswered = false
  on(
    'DeviceAccess.deviceRequestPrompted',
    ({ id, devices: [device] }) => {
      if (!device || isAnswered) return
      isAnswered = true
      void send('DeviceAccess.selectPrompt', { id, deviceId: device.id }, tab)
    },
    tab,
  )
  await send('DeviceAccess.enable', {}, tab)
  await button(page, '搜索设备').last().tap()
  await button(page, '其他蓝牙设备').tap()
  await expect(page.getByText('设备名称: HM-A300')).toBeVisible()
  await button(page, '连接测试').tap()
  await expect
    .poll(() => new TextDecoder('gbk').decode(Buffer.concat(pieces)), { timeout: 30_000 })
    .toMatch(/^! 0 200 200 \d+ 1\r\nPAGE-WIDTH 640[^]*Varnelo订货[^]*FORM\r\nPRINT\r\n$/)
})
