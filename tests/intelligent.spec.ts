import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { wholeBrowser } from '../playwright.config'
import { button, expect, test, toastOf, top, type Demo } from './fixture'

const sound = join(mkdtempSync(join(tmpdir(), 'sound-')), 'speech.wav')
writeFileSync(sound, voice(10))

test.use({
  launchOptions: { ...wholeBrowser, args: ['--use-fake-device-for-media-stream', `--use-file-for-fake-audio-capture=${sound}`] },
  permissions: ['microphone'],
})

/** Returns a WAV file with a sound like spoken syllables, for Chromium's fake microphone. */
function voice(seconds: number): Buffer {
  const rate = 48_000
  const wave = Buffer.alloc(44 + seconds * rate * 2)
  wave.write('RIFF')
  wave.writeUInt32LE(wave.length - 8, 4)
  wave.write('WAVEfmt ', 8)
  for (const [at, value] of [
    [16, 16],
    [24, rate],
    [28, rate * 2],
  ])
    wave.writeUInt32LE(value, at)
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 2],
    [34, 16],
  ])
    wave.writeUInt16LE(value, at)
  wave.write('data', 36)
  wave.writeUInt32LE(wave.length - 44, 40)
  for (let index = 0; index < seconds * rate; index++) {
    const time = index / rate
    const buzz = ((time * (140 + 60 * Math.sin(time * 5))) % 1) - 0.5
    wave.writeInt16LE(Math.round(buzz * Math.abs(Math.sin(time * 4 * Math.PI)) * 40_000), 44 + index * 2)
  }
  return wave
}

async function open(demo: Demo, page: Page) {
  const customer = demo.shop.customers.find((row) => row.status === 1)!
  await demo.open('pages/order/order-add/index')
  await page.getByPlaceholder('请输入客户名称').fill(customer.name)
  await button(page, customer.name).tap()
  await button(page, '智能开单').tap()
}

const words = (page: Page) => page.getByPlaceholder('语音识别内容')

test('spoken goods are recognised, checked for duplicates and added to the order', async ({ demo, page }) => {
  await open(demo, page)
  await page.getByText('点击开始语音报单').tap()
  await expect(words(page)).toHaveValue('西瓜5斤，土豆2袋，可乐3箱')
  await button(page, '停止').tap()
  await words(page).fill('西瓜5斤，土豆2袋，可乐3箱，可乐1箱')
  await button(page, '确定').tap()
  await expect(page.getByText('识别结果：成功4个，失败0个(标红的为失败)')).toBeVisible()
  await button(page, '添加到销售单').tap()
  await expect(toastOf(page)).toHaveText('存在重复商品!')
  const cola = top(page).getByRole('article').filter({ hasText: '可乐' })
  await page.getByRole('main').evaluate((list) => list.scrollTo(0, list.scrollHeight))
  await cola.last().getByRole('button', { name: '可乐' }).last().tap()
  await expect(top(page).getByText('重复商品')).toBeHidden()
  await button(page, '添加到销售单').tap()
  await expect(page.getByRole('heading', { name: '销售单' })).toBeVisible()
  await expect(top(page).getByText('x3箱')).toBeVisible()
  await expect(top(page).getByText('共 4 种')).toBeVisible()
})

test('a photo and a pasted list are recognised, and only the goods that were found are added to the order', async ({ demo, page }) => {
  await open(demo, page)
  demo.frugal = true
  await page.getByRole('tab', { name: '图片识别' }).tap()
  await page.locator('input[type=file]').setInputFiles('src/pages/order/order-intelligent/example.png')
  await expect(page.getByText('识别结果：成功1个，失败3个')).toBeVisible()
  demo.frugal = false
  await page.getByRole('tab', { name: '文字识别' }).tap()
  await page.getByPlaceholder('请在本区域粘贴文本').fill('沁爽可乐3箱\n沁爽可乐2包')
  await button(page, '添加到销售单').tap()
  await expect(page.getByText('识别结果：成功1个，失败1个')).toBeVisible()
  await button(page, '添加到销售单').tap()
  await expect(top(page).getByText('共 1 种')).toBeVisible()
  await expect(top(page).getByText('x3箱')).toBeVisible()
})

test('the microphone stays off after 取消, and failed speech recognition is reported', async ({ demo, page }) => {
  await page.addInitScript(() => {
    const { mediaDevices } = navigator
    const record = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = (wanted) => {
      document.title = 'recorded'
      return record(wanted)
    }
  })
  await open(demo, page)
  let answer!: () => void
  const held = new Promise<void>((resolve) => (answer = resolve))
  await page.route(
    '**/order/getXfyunUrl',
    async (route) => {
      await held
      await route.continue()
    },
    { times: 1 },
  )
  await page.getByText('点击开始语音报单').tap()
  await button(page, '取消').tap()
  const late = page.waitForResponse('**/order/getXfyunUrl')
  answer()
  await (await late).finished()
  await page.route('**/order/getXfyunUrl', async (route) => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { ...reply.data, appid: 'another' } } })
  })
  expect(await page.title()).not.toBe('recorded')
  await page.getByText('点击开始语音报单').tap()
  await expect(toastOf(page)).toHaveText('语音识别失败，请重新录入')
  await expect(button(page, '重新录入')).toBeVisible()
})
