import type { App } from './app'
import { button, tap } from './buttons'
import { chooseFiles } from './files'
import { expect } from './journey'

/** Uploads a picture in the certification form. */
export async function upload(app: App, slot: string) {
  await chooseFiles(app.page, () => tap(app.screen, `上传${slot}`))
  await expect(button(app.screen, `查看${slot}`)).toBeVisible()
}

/** Chooses entries on the wheels that a row of the certification form opens. */
export async function choose(app: App, row: string, ...wheels: string[]) {
  await button(app.screen, new RegExp(`^${row}`)).click()
  const sheet = app.screen.getByRole('dialog', { name: `选择${row}` })
  for (const name of wheels) await sheet.getByRole('button', { name, exact: true }).click()
  await sheet.getByRole('button', { name: '完成' }).click()
  await expect(sheet).toBeHidden()
}

/** Submits the certification with a double tap, which must count only once. */
export async function submit(app: App) {
  await tap(app.screen, '提交审核')
  await button(app.page.getByRole('dialog'), '确认提交').dblclick()
}
