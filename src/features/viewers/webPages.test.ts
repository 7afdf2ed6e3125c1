import { expect, it } from 'vitest'
import { customAddress, fillHost, reportCard } from './webPages'

const own = `${location.origin}/report`

it('fills in only the first placeholder', () => {
  expect(fillHost('{api}/a?b={api}', 'https://h.example')).toBe('https://h.example/a?b={api}')
})

it.each([
  [`${own}?iscustom=1`, false, `${own}?iscustom=1&showHeader=1&name=A%26B`],
  [`${own}#top`, true, `${own}?showHeader=1&name=A%26B#top`],
  [`${own}#/summary?iscustom=1`, false, `${own}#/summary?iscustom=1&showHeader=1&name=A%26B`],
  [
    `${own}#/pages/user/summary?userId=u1`,
    false,
    `${own}#/pages/user/summary?userId=u1&showHeader=1&name=A%26B`,
  ],
  [
    `${location.origin}/pages/user/summary?userId=u1`,
    false,
    `${location.origin}/#/pages/user/summary?userId=u1&showHeader=1&name=A%26B`,
  ],
  [
    `${location.origin}#/pages/user/summary?userId=u1`,
    false,
    `${location.origin}#/pages/user/summary?userId=u1&showHeader=1&name=A%26B`,
  ],
  [own, false, undefined],
  ['https://other.example/?iscustom=1', true, undefined],
  [`${location.origin}@other.example/?iscustom=1`, true, undefined],
  ['javascript:alert("iscustom=1")', true, undefined],
])('gives the custom mode to our own pages only: %s', (address, asked, expected) => {
  expect(customAddress(address, asked, 'A&B')).toBe(expected)
})

it("shares the report as someone else's view of it", () => {
  expect(reportCard('WXSceneTimeline', own, 'u1')).toMatchObject({ href: `${own}?isMySelf=false&userId=u1` })
})
