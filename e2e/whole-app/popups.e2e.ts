import { withQuery } from '@/runtime/address'
import type { Route } from '@/urls/pageTable'
import { barriersOn } from '../support/flaws'
import { expect, test } from '../support/journey'
import { sampleOf } from '../support/samples'

const POPUP = '[role=dialog], [role=menu], [role=tooltip]'

/** For each shared popup: a page that has it, opened with the walk's sample, and the buttons that lead to it. */
const POPUPS: Record<string, [Route, ...(string | RegExp)[]]> = {
  'the calendar of a day': ['pages/home', /^[\d-]{10}$/],
  'the drawer of filters': ['pages/patient/list', /更多筛选/],
  'the calendar of a range': ['pages/patient/list', /更多筛选/, /开始时间/, '过去一周'],
  'a drop-down list': ['pages/patient/list', /全部患者/],
  'the wheels of a day': ['pages/patient/evaluation-edit', /评价日期/],
  'the wheels of a time': ['pages/medical/medical-initiate', /开始时间/],
  'a tip': ['pages/patient/evaluation-edit', '更多'],
  'a menu': ['pages/management-plan/detail', '更多操作'],
  'a question': ['pages/user/setting/index', '退出登录'],
  'a sheet of actions': ['pages/user/orvena/index', '添加模板'],
  'the picture viewer': ['pages/picView', '文件预览'],
  'a guide': ['pages/news/list'],
}

for (const [name, [route, ...buttons]] of Object.entries(POPUPS)) {
  test(`the accessibility check passes for ${name}`, async ({ app, page, screen, sandbox }) => {
    const { query, as, storage } = sampleOf(route, sandbox.world)
    await app.open(withQuery(`/${route}`, query ?? {}), { as, storage })
    for (const name of buttons) await screen.getByRole('button', { name, exact: true }).last().click()

    await expect(page.locator(POPUP).last()).toBeVisible()
    await page.waitForLoadState('networkidle')
    expect(await barriersOn(page, POPUP)).toEqual([])
  })
}
