import { expect, test } from './support/journey'
import { enterShell } from './support/shell'

for (const os of ['android', 'ios'] as const) {
  test(`${os}: a link opens its page, whether it starts the app or finds it running`, async ({ app }) => {
    const shell = await enterShell(app, os)
    await shell.tell('App', 'appUrlOpen', { url: 'tavio://pages/user/feedback' })
    await app.open()
    await app.expectRoute('pages/user/feedback')
    await shell.tell('App', 'appUrlOpen', { url: 'tavio://pages/patient/list' })
    await app.expectRoute('pages/patient/list')
    await expect.poll(app.routes).toEqual(['pages/patient/list'])
  })
}
