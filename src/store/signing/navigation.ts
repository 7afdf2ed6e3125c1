import { closePage, currentPages, goBack, topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import {
  commandOf,
  END_INQUIRY,
  PHARMACIST_AUDIT,
  REOPEN,
  REOPEN_ALSO_FROM_ORDER,
  type FaceVerificationAnswer,
} from './answer'

export const CHAT = '/pages/inquiry/index'
export const PRESCRIPTION = '/pages/inquiry/add-prescription'
export const FINISH_INQUIRY = '/pages/inquiry/finish-inquiry'

const PAUSE_MS = 300

/** Runs a step after a short pause, unless the person has left the page by then. */
export function afterPause(step: () => void) {
  const page = topPage()
  setTimeout(() => topPage() === page && step(), PAUSE_MS)
}

/** The lowest open page of a route given as "/pages/…", and the number of pages above it. */
export function findPage(path: string) {
  const pages = currentPages()
  const index = pages.findIndex(({ route }) => `/${route}` === path)
  const page = pages[index]
  return page && { address: page.address, above: pages.length - 1 - index }
}

/** How many pages, `step` the last of them, lie above the screen on which the doctor began to write. */
function pagesOfFlow(step = currentPages().at(-1)) {
  const pages = currentPages()
  const steps = [FINISH_INQUIRY, PRESCRIPTION, '/pages/signView']
  const upToStep = pages.slice(0, pages.findIndex((page) => page === step) + 1)
  return upToStep.length - 1 - upToStep.findLastIndex(({ route }) => !steps.includes(`/${route}`))
}

/**
 * Closes the copy that the signing page has opened right above a page, and others below it: `count` in all, else
 * down to where the flow began.
 */
export function closeCopyOf(page: Page, count = pagesOfFlow(page) + 1) {
  return closePage(currentPages()[currentPages().indexOf(page) + 1], count)
}

/** A command is no count of pages: taken as one, it would close every page that is open. */
function pagesFor(command: number) {
  if (command === PHARMACIST_AUDIT) return 1
  return [END_INQUIRY, REOPEN, REOPEN_ALSO_FROM_ORDER].includes(command) ? pagesOfFlow() : command
}

// A doctor's signature always names the chat, also when the flow began on an order.
const pagesAbove = (path: string) => findPage(path)?.above ?? (path === CHAT ? pagesOfFlow() : undefined)

/** Back to the answer's page, if it is open; without one, back by the answer's count. */
export function returnAfterSigning(answer: FaceVerificationAnswer) {
  const command = commandOf(answer)
  if (answer.source === 'orderDetail' && command === END_INQUIRY) return void goBack(2)
  const count = answer.redirectUrl ? pagesAbove(answer.redirectUrl) : pagesFor(command)
  if (count !== undefined) afterPause(() => goBack(count || 1))
}
