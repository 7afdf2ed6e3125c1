import type { Page } from '@playwright/test'
import { close, open } from './probes'

const PARAGRAPH =
  '**研究方向：**比较早期出现皮疹与未出现皮疹的患者的无进展生存期，并按分期和合并用药分层分析。\n\n'
const LENGTH = 10_000
/** The first and the last part of the assistant's answer that are timed, each as a share of the whole. */
const STRETCH = 0.1

// Lets the page itself stream the assistant's next answer, so that no network is timed.
const TAKE_STREAM = `(() => {
  const original = fetch
  window.fetch = (url, init) => {
    if (!String(url).endsWith('/baseChat')) return original(url, init)
    window.fetch = original
    return Promise.resolve(new Response(new ReadableStream({ start: (stream) => (window.answer = stream) })))
  }
})()`

// Streams pieces of the assistant's answer. Each is timed until the page has been laid out with it.
const deliver = (pieces: string[]) => `(async () => {
  const log = document.querySelector('[role=log]')
  const times = []
  for (const content of ${JSON.stringify(pieces)}) {
    const bytes = new TextEncoder().encode('data: ' + JSON.stringify({ type: 'text', content }) + '\\n\\n')
    const started = performance.now()
    answer.enqueue(bytes)
    for (let turn = 0; turn < 10; turn++) await null
    log.scrollHeight
    times.push(performance.now() - started)
    await new Promise((resolve) => setTimeout(resolve))
  }
  if (log.textContent.length < ${LENGTH * 0.8}) throw new Error('The answer was not drawn')
  answer.enqueue(new TextEncoder().encode('data: [DONE]\\n\\n'))
  answer.close()
  return times
})()`

/**
 * The microseconds that drawing a piece of the assistant's answer takes, at the start of a long answer and at its end.
 */
export async function chunks(page: Page) {
  await open(page, '/pages/user/aiChat/index')
  await page.evaluate(TAKE_STREAM)
  await page.getByLabel('研究问题').fill('有什么选题')
  await page.getByRole('button', { name: '发送' }).click()
  await page.waitForFunction(() => Reflect.get(window, 'answer')?.desiredSize > 0)
  const times = await page.evaluate<number[]>(deliver(''.padEnd(LENGTH, PARAGRAPH).match(/[^]{25}/g) ?? []))
  await close(page)

  const count = times.length * STRETCH
  const mean = (some: number[]) => (some.reduce((sum, ms) => sum + ms) / count) * 1000
  return { start: mean(times.slice(0, count)), end: mean(times.slice(-count)) }
}
