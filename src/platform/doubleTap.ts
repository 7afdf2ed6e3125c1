/** How soon after a tap the next one counts as the second half of a double tap, in ms. */
const SOON_MS = 400
/** How long after a tap somebody may tap again because nothing seems to have happened, in ms. */
const AGAIN_MS = 1000
/** How long something new under the finger must stay in place before a tap can be meant for it, in ms. */
const SEEN_MS = 600
/** How long after a tap its reply may still bring something new under the finger, in ms. */
const REPLY_MS = 30_000
const LOOK_MS = 100
const NEAR_PX = 24
/** How far a finger may slip during a tap, in px. */
const SLIP_PX = 8

/** The elements that react to a tap. `data-pages` marks a part that turns its pages wherever it is tapped. */
export const CONTROL =
  'button, a, label, input, textarea, select, [role=button], [role=tab], [role=option], [role=menuitem], [data-pages]'
/** The element around a control that shows whom the control is about. Vue may reuse the same row for somebody else. */
const SUBJECT = 'li, tr, article, [role=article], [role=dialog]'

/** The words of an element without their numbers: a button whose counter has gone up is still the same. */
const wordsOf = (element: Element | null) => element?.textContent.replace(/[\d\s.,]+/g, '') ?? ''

function thingOf(element: Element) {
  const control = element.closest(CONTROL) ?? element
  const { left, top } = control.getBoundingClientRect()
  return { control, text: wordsOf(control) + wordsOf(control.closest(SUBJECT)), left, top }
}
type Thing = ReturnType<typeof thingOf>

const isSame = (one: Thing, other: Thing) => one.control === other.control && one.text === other.text
const isInPlace = (one: Thing, other: Thing) => Math.hypot(one.left - other.left, one.top - other.top) < 1

interface Point {
  clientX: number
  clientY: number
}
interface Press extends Thing {
  time: number
  at: Point
}
/** A tap that was not dropped, to compare later taps with. */
interface Tap extends Press {
  /** The control at the place of the tap now, and, if that has changed, since when it has not moved. */
  now: Thing
  stillSince?: number
  /** When a later tap was last dropped because of this one. */
  droppedAt?: number
}

const isWithin = (pixels: number, one: Point, other: Point) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < pixels

const leadsBack = ({ control }: Thing) =>
  (control.getAttribute('aria-label') ?? control.textContent.trim()) === '返回'

function isStrayAfter(latest: Tap, press: Press) {
  if (!isWithin(NEAR_PX, latest.at, press.at) || isSame(press, latest)) return false
  const end =
    latest.stillSince === undefined
      ? latest.time + SOON_MS
      : Math.max(latest.time + AGAIN_MS, latest.stillSince + SEEN_MS)
  // Drops taps in quick succession, but not without end: a person who keeps tapping is heard.
  const isSoon = press.time - (latest.droppedAt ?? latest.time) < SOON_MS && press.time < end + SOON_MS
  const isDeliberate = press.control.matches(':read-write') || (leadsBack(press) && leadsBack(latest))
  return isSoon || (press.time < end && !isDeliberate)
}

/**
 * Drops taps that were meant for what was on the screen before. A tap may bring up another row, question or page under
 * the finger, at once or after a late reply. Until the doctor can have seen that, a second tap there counts only for
 * the control that the first one hit, such as a "+" that is tapped repeatedly. Call this before anything else listens
 * for events.
 */
export function dropStrayTaps() {
  let press: Press | undefined
  let latest: Tap | undefined
  let isMouse = false
  let isStray = false
  /**
   * The first events of a stray tap. The page gets them only if the finger moves: the doctor may be turning a wheel
   * that has just opened.
   */
  let untold: Event[] = []
  let timer: ReturnType<typeof setInterval> | undefined

  const listen = <Type extends keyof WindowEventMap>(
    types: readonly Type[],
    listener: (event: WindowEventMap[Type]) => void,
  ) => types.forEach((type) => addEventListener(type, listener, { capture: true }))

  function look() {
    if (latest && (document.hidden || performance.now() - latest.time > REPLY_MS)) latest = undefined
    if (!latest) return clearInterval(timer)
    const element = document.elementFromPoint(latest.at.clientX, latest.at.clientY)
    const now = element ? thingOf(element) : latest.now
    if (isSame(now, latest.now) && isInPlace(now, latest.now)) return
    latest.now = now
    latest.stillSince = performance.now()
  }

  listen(['pointerdown'], (event) => {
    if (!event.isPrimary || untold.includes(event)) return
    look()
    const { timeStamp: time, clientX, clientY } = event
    press = { ...thingOf(event.target as Element), time, at: { clientX, clientY } }
    isMouse = event.pointerType === 'mouse'
    isStray = !isMouse && !!latest && isStrayAfter(latest, press)
    untold = []
    if (!isStray || !latest) return
    latest.droppedAt = time
    untold.push(event)
    event.stopImmediatePropagation()
  })
  listen(['touchstart'], (event) => {
    if (!untold.length || untold.includes(event)) return
    untold.push(event)
    event.stopImmediatePropagation()
  })
  listen(['touchmove'], ({ touches: [touch] }) => {
    if (!press || !touch || isWithin(SLIP_PX, press.at, touch)) return
    for (const event of untold) event.target?.dispatchEvent(event)
    untold = []
    // Forgets the last tap after a scroll: a person who scrolls has seen what is there.
    if (!isWithin(NEAR_PX, press.at, touch)) latest = undefined
  })
  // Leaves it to the system's settings which clicks of a mouse are a double click.
  listen(['mousedown'], ({ detail }) => {
    if (isMouse) isStray = detail > 1 && !!press && !!latest && !isSame(press, latest)
  })
  listen(['pointerup'], (event) => {
    if (isStray || !press || !isWithin(NEAR_PX, press.at, event)) return
    latest = { ...press, now: press }
    clearInterval(timer)
    timer = setInterval(look, LOOK_MS)
  })
  // Forgets the last tap once something was typed. Only typing has an `inputType`; ticking a box has none.
  listen(['input'], (event) => {
    if ('inputType' in event) latest = undefined
  })

  listen(['touchmove', 'touchend', 'pointermove', 'pointerup', 'pointercancel'], (event) => {
    if (untold.length) event.stopImmediatePropagation()
  })
  listen(['mousedown', 'mouseup', 'click', 'dblclick'], (event) => {
    const isByKey = event.detail === 0
    if (!isStray || isByKey) return
    event.stopImmediatePropagation()
    // Keeps the browser from focusing or ticking the control, and from following its link.
    event.preventDefault()
  })
}
