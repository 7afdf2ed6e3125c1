import { PACKAGE } from '../sandbox/seed/packages'
import type { Sandbox } from '../sandbox/server'
import type { App } from './support/app'
import { answer, tap } from './support/buttons'
import { openChat } from './support/chat'
import { field } from './support/fields'
import { expect, test } from './support/journey'
import { compose, paste } from './support/typing'

const words = (length: number) => '每日两次饭后服用，'.repeat(length).slice(0, length)

/** Where a text is written, how it gets there, and what brings it to the server. */
const PLACES = [
  {
    name: 'a chat message that was pasted',
    label: '消息内容',
    limit: 600,
    write: paste,
    open: (app: App, sandbox: Sandbox) => openChat(app, sandbox),
    send: ({ screen }: App) => tap(screen, '发送'),
    path: '/im-message/send',
  },
  {
    name: 'an announcement whose last word is being composed',
    label: '内容',
    limit: 500,
    write: compose,
    open: (app: App) => app.open('/pages/patient/message/components/notice'),
    send: ({ screen }: App) => tap(screen, '发送'),
    then: (app: App) => answer(app, '发送'),
    path: '/notice/send',
  },
  {
    name: 'a reason in a dialog',
    label: '拒绝原因',
    limit: 50,
    write: paste,
    async open(app: App) {
      await app.open(`/pages/order/follow-detail?id=${PACKAGE.unconfirmed}`)
      await tap(app.screen, '拒绝')
      await tap(app.screen, '确认拒绝')
    },
    send: (app: App) => answer(app, '确认拒绝'),
    path: '/trade/action',
  },
] as const

for (const place of PLACES)
  test(`${place.name} is not cut, and goes out once it fits`, async ({ app, page, screen, sandbox }) => {
    const { label, limit, write, path } = place
    await place.open(app, sandbox)
    const box = field(screen, label)
    await box.fill(words(limit - 3))
    await write(page, '不要停药')
    await expect(box).toHaveValue(`${words(limit - 3)}不要停药`)
    await expect(screen.getByText(`${limit + 1}/${limit}`)).toBeVisible()
    await place.send(app)
    await app.expectToast('超出1个字')
    await expect(box).toBeFocused()
    expect(sandbox.received(path)).toEqual([])

    await box.fill(`${words(limit - 4)}不要停药`)
    await place.send(app)
    if ('then' in place) await place.then(app)
    await expect.poll(() => JSON.stringify(sandbox.received(path))).toContain(`${words(limit - 4)}不要停药`)
  })
