import type { Browser } from '@playwright/test'
import { PATIENT } from '../sandbox/seed/patients'
import type { Sandbox } from '../sandbox/server'
import { onNewPhone } from './probes'

const REFRESHES = 31

const row = (index: number) => ({
  itemType: 'Im',
  topConifg: false,
  isFollowupVip: false,
  imChatroomModel: {
    id: `bench-${index}`,
    patientName: `患者${index}号`,
    physicLastMsgSenderDateTimestamp: 1e9 - index,
  },
})

// Shortens the refresh period, and times each refresh from its reply until the page has been laid out with it.
const STOPWATCH = `
  localStorage.setItem('search_list_step1-guide', '"true"')
  const every = setInterval, parse = JSON.parse
  window.setInterval = (tick, ms) => every(tick, ms === 3000 ? 150 : ms)
  window.refreshTimes = []
  JSON.parse = (text, ...rest) => {
    if (String(text).includes('"physicLastMsgContent":"计时')) void (async (started) => {
      for (let turn = 0; turn < 40; turn++) await null
      document.body.offsetHeight
      refreshTimes.push(performance.now() - started)
    })(performance.now())
    return parse(text, ...rest)
  }
  location.hash = '/pages/message/index'`

/** The microseconds that the live refresh of one room takes, among few loaded rooms and among many. */
export async function liveRefreshes(browser: Browser, sandbox: Sandbox) {
  const among = (loaded: number) =>
    onNewPhone(browser, sandbox, async (page) => {
      const json = JSON.stringify({
        success: true,
        list: Array.from({ length: loaded }, (_, index) => row(index)),
      })
      sandbox.control('answerNext', { path: '/im/chat-room/listWithMessage', json })
      await page.evaluate(STOPWATCH)
      await page.getByText('患者0号').waitFor()
      await page.waitForTimeout(1000)
      for (let count = 0; count < REFRESHES; count++) {
        // Two patients write in turn, so that each refresh moves one room.
        sandbox.control('patientWrites', {
          patient: count % 2 ? PATIENT.stomach : PATIENT.newcomer,
          text: `计时${count}。`,
        })
        await page.getByText(`计时${count}。`).waitFor()
      }
      // Gives the lower quartile of the times, since other work on the machine only ever adds time.
      return page.evaluate<number>('refreshTimes.sort((a, b) => a - b)[refreshTimes.length >> 2] * 1000')
    })
  return { few: await among(20), many: await among(500) }
}
