import { isWrite } from '@/common/writes'
import { modules } from '../../sandbox/endpoints'
import { addressOf } from '../../sandbox/engine/addresses'

/** What the app notes by itself, whatever was tapped. */
const NOTES = /^\/(data\/tracking|paas\/share)\/|\/(updateActiveTime|mark-read)$/

/** The addresses of all calls that change something. */
export const WRITES = modules
  .flatMap(({ handlers }) => Object.keys(handlers))
  .filter((path) => isWrite(path) && !NOTES.test(path))
  .map(addressOf)

/**
 * Runs in the browser, before the app. Throws when a toast speaks of success while what was tapped is still on its way,
 * since the server may yet refuse it.
 */
export function watchForEarlySuccess(writes: string[]) {
  /** The first write since the last tap, until any write has ended: from then on a toast may be about that one. */
  let unanswered = ''
  let hasEnded = false
  const noteTap = () => {
    unanswered = ''
    hasEnded = false
  }
  addEventListener('pointerdown', noteTap, true)
  addEventListener('keydown', noteTap, true)

  const send = window.fetch
  window.fetch = async (target, init) => {
    const { pathname } = new URL(target instanceof Request ? target.url : target, location.href)
    const changes = writes.includes(pathname)
    if (changes && !hasEnded) unanswered ||= pathname
    try {
      return await send(target, init)
    } finally {
      if (changes) {
        unanswered = ''
        hasEnded = true
      }
    }
  }

  let shown = ''
  new MutationObserver(() => {
    const text = document.querySelector('[data-toast]')?.textContent ?? ''
    const isNew = text !== shown
    shown = text
    if (isNew && unanswered && text.includes('成功') && !text.includes('可能'))
      throw new Error(
        `"${text}" was shown before ${unanswered} was answered: test the reply's \`success\` first`,
      )
  }).observe(document, { childList: true, subtree: true, characterData: true })
}
