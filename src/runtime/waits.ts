import type { Page } from './page'
import { msg } from './toast'

/** What a question whether to leave comes to: true leaves, "save" sends what waits, and anything else stays. */
export type Leaving = boolean | 'save' | undefined

/**
 * Awaits what must be there before something goes out, such as its pictures. Whoever goes back meanwhile has stopped it:
 * then this resolves with undefined, unless his answer sends it. What the work itself asks after a reply awaits `mayAsk`
 * first, which comes after that answer. The steps of one save share a `wait`.
 */
export async function unlessStopped<Result>(
  page: Page | undefined,
  work: (mayAsk: () => Promise<boolean>) => Result | Promise<Result>,
  wait = new AbortController(),
) {
  if (!page) return work(async () => true)
  async function goesOn() {
    await page?.question
    return !wait.signal.aborted && page?.place !== 'gone'
  }
  const stopped = new Promise<undefined>((resolve) =>
    wait.signal.addEventListener('abort', () => resolve(undefined)),
  )
  page.waits.add(wait)
  try {
    const result = await Promise.race([work(goesOn), stopped])
    return (await goesOn()) ? result : undefined
  } finally {
    page.waits.delete(wait)
  }
}

/** Nothing that waits on the page goes out while a doctor who has gone back is asked. `own` is what his answer stops. */
export function holdBack(page: Page, question: Promise<Leaving>, own = () => [...page.waits]) {
  const answered = question.then((answer) => {
    if (answer === 'save') return answer
    const stopped = own()
    for (const wait of stopped) wait.abort()
    if (!answer && stopped.length) msg('尚未提交')
    return answer
  })
  page.question = Promise.all([page.question, answered]).then(() => {})
  return answered
}
