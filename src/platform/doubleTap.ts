/** A tap that follows so soon and so near is the second half of a double tap. */
const SOON_MS = 400
const NEAR_PX = 24

export const CONTROL =
  'button, a, label, input, textarea, select, [role=button], [role=tab], [role=option], [role=menuitem]'
/** What a control speaks of. The framework may use the same row again for somebody else. */
const SUBJECT = 'li, tr, article, [role=article], [role=dialog]'

const OF_FINGER = [
  'touchstart',
  'touchmove',
  'touchend',
  'pointermove',
  'pointerup',
  'pointercancel',
] as const
const OF_BOTH = ['mousedown', 'mouseup', 'click', 'dblclick'] as const

/** A counter that has gone up is still the same. */
const wordsOf = (element: Element | null) => element?.textContent.replace(/[\d\s.,]+/g, '') ?? ''

function pressOf({ target, timeStamp: time, clientX: x, clientY: y }: MouseEvent) {
  const element = target as Element
  const control = element.closest(CONTROL) ?? element
  return { time, x, y, control, text: wordsOf(control) + wordsOf(control.closest(SUBJECT)) }
}
type Press = ReturnType<typeof pressOf>

const isNear = (press: Press, { clientX, clientY }: MouseEvent) =>
  Math.hypot(press.x - clientX, press.y - clientY) < NEAR_PX

/**
 * The first half of a double tap may bring up another row, question or page. The second half counts only for what the
 * first one hit, such as a "+" that is tapped again and again; else nothing hears of it. To be called before anything
 * else listens.
 */
export function dropStrayHalves() {
  const first = { capture: true }
  let press: Press | undefined
  /** The latest tap that counted. */
  let latest: Press | undefined
  let isMouse = false
  let isStray = false

  const hitsOther = () =>
    !!press && !!latest && (press.control !== latest.control || press.text !== latest.text)

  addEventListener(
    'pointerdown',
    (event) => {
      if (!event.isPrimary) return
      press = pressOf(event)
      isMouse = event.pointerType === 'mouse'
      isStray =
        !isMouse && !!latest && press.time - latest.time < SOON_MS && isNear(latest, event) && hitsOther()
      if (!isStray || !latest) return
      event.stopImmediatePropagation()
      // Whoever taps on still means what the first tap hit.
      latest.time = press.time
    },
    first,
  )
  // Which clicks of a mouse belong together is for its own settings to say.
  addEventListener('mousedown', ({ detail }) => isMouse && (isStray = detail > 1 && hitsOther()), first)
  addEventListener(
    'pointerup',
    (event) => !isStray && press && isNear(press, event) && (latest = press),
    first,
  )

  for (const type of OF_FINGER)
    addEventListener(type, (event) => isStray && !isMouse && event.stopImmediatePropagation(), first)
  for (const type of OF_BOTH)
    addEventListener(
      type,
      (event) => {
        const isByKey = event.detail === 0
        if (!isStray || isByKey) return
        event.stopImmediatePropagation()
        // Nor does the browser give it the focus, tick it or follow it.
        event.preventDefault()
      },
      first,
    )
}
