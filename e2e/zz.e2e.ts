import { test } from './support/journey'
test('shots', async ({ app, screen, page }) => {
  let n = 0
  const shot = async () => {
    await page.waitForTimeout(700)
    await page.screenshot({ path: `/tmp/home-shots/${String(n++).padStart(2, '0')}.png` })
  }
  await app.open()
  await shot()
  await screen.getByRole('tab', { name: 'MDT' }).click()
  await screen.getByRole('main').evaluate((m) => m.scrollTo(0, 9999))
  await shot()
  await app.open('/pages/home/daily?current=1')
  await shot()
  await app.open('/pages/home/consultation?current=1')
  await shot()
})
