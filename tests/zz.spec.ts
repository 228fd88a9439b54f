import { test } from './fixture'
test('x', async ({ page, demo }) => {
  await demo.open('pages/customer/customer/index')
  await page.getByRole('button', { name: '筛选' }).tap()
  await page.evaluate(() => {
    let last = '', n = 0; const ids = new Map()
    const look = () => {
      const e = [...document.querySelectorAll('[data-route*=selectManage] b')].find(e=>e.textContent=='周婷')
      if (e && !ids.has(e)) ids.set(e, ++n)
      const s = e ? `${ids.get(e)} top ${e.getBoundingClientRect().top} left ${e.getBoundingClientRect().left} scroll ${e.closest('main')?.scrollTop} n=${document.querySelectorAll('[data-route*=selectManage] article').length}` : 'none'
      if (s !== last) console.log(performance.now()|0, last = s)
      requestAnimationFrame(look)
    }
    look()
  })
  page.on('console', (m) => console.log(m.text()))
  await page.getByRole('dialog').getByRole('button', { name: /^业务员/ }).tap()
  await page.waitForTimeout(800)
})
