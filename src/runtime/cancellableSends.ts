import type { Page } from './page'
import { msg } from './toast'

/**
 * The doctor's answer to the question whether to leave a page: true leaves, "save" first lets the work that waits be
 * sent, and anything else stays.
 */
export type LeaveAnswer = boolean | 'save' | undefined

/**
 * Runs the `work` that comes before something is sent, such as the checks of a save. If the doctor leaves the page
 * meanwhile, this resolves with undefined at once. While the doctor is asked whether to leave, `mayGoOn` waits for the
 * answer: `work` awaits `mayGoOn` before it asks or sends anything, and ends if the result is false.
 */
export async function runCancellable<Result>(
  page: Page | undefined,
  work: (mayGoOn: () => Promise<boolean>) => Result | Promise<Result>,
) {
  if (!page) return work(async () => true)
  const wait = new AbortController()
  async function mayGoOn() {
    await page?.question
    return !wait.signal.aborted && page?.place !== 'gone'
  }
  const stopped = new Promise<undefined>((resolve) =>
    wait.signal.addEventListener('abort', () => resolve(undefined)),
  )
  page.cancellableSends.add(wait)
  try {
    const result = await Promise.race([work(mayGoOn), stopped])
    return (await mayGoOn()) ? result : undefined
  } finally {
    page.cancellableSends.delete(wait)
  }
}

/**
 * Pauses everything that `runCancellable` runs on the page until the doctor has answered whether to leave. With "save"
 * the work goes on. Any other answer stops all of it, or only what `own` lists.
 */
export function pauseSends(
  page: Page,
  question: Promise<LeaveAnswer>,
  own = () => [...page.cancellableSends],
) {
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
