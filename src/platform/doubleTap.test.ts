import { expect, test, vi } from 'vitest'
import { dropStrayTaps } from './doubleTap'

const FINGER = ['pointerdown', 'touchstart', 'pointerup', 'touchend', 'mousedown', 'mouseup', 'click']
const MOUSE = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']
const heard: string[] = []

vi.useFakeTimers({ toFake: ['performance', 'setInterval', 'clearInterval'] })
document.elementFromPoint = () => buttonOf()
dropStrayTaps()
for (const type of FINGER) addEventListener(type, () => heard.push(type), true)

const buttonOf = (place = 0) => document.querySelectorAll('button')[place] ?? null

function tell(type: string, target: Element | null, x: number, pointerType = 'touch', detail = 1) {
  const at = { clientX: x, clientY: 100 }
  const event = new PointerEvent(type, {
    ...at,
    pointerType,
    detail,
    isPrimary: true,
    bubbles: true,
    cancelable: true,
  })
  Object.defineProperties(event, { timeStamp: { value: performance.now() }, touches: { value: [at] } })
  target?.dispatchEvent(event)
}

function tap(target: Element | null, { after = 200, x = 100, isFinger = true, count = 1 } = {}) {
  vi.advanceTimersByTime(after)
  heard.length = 0
  for (const type of isFinger ? FINGER : MOUSE) tell(type, target, x, isFinger ? 'touch' : 'mouse', count)
  return heard.length
}

const row = (name: string) => `<li><p>${name}</p><button>维持入组</button></li>`

function start(html: string) {
  vi.advanceTimersByTime(5000)
  document.body.innerHTML = html
  tap(buttonOf(), { after: 2000 })
}

const removeFirst = () => document.querySelector('li')?.remove()

test.each([
  ['after a second', [200, 300], 500],
  ['for whoever taps on and on', [300, 300, 300, 300], 300],
])('a tap on a row that has just moved up is ignored: it counts %s', (_, dropped, counted) => {
  start(row('陈景行') + row('江望舒'))
  removeFirst()
  for (const after of dropped) expect(tap(buttonOf(), { after })).toBe(0)
  expect(tap(buttonOf(), { after: counted })).toBe(FINGER.length)
})

test('a button that has just appeared takes a tap only after a moment', () => {
  start(row('陈景行') + row('江望舒'))
  vi.advanceTimersByTime(3000)
  removeFirst()
  expect(tap(buttonOf(), { after: 150 })).toBe(0)
  expect(tap(buttonOf(), { after: 600 })).toBe(FINGER.length)
})

test('no timer runs while the app is hidden, nor long after a tap', () => {
  start('')
  vi.advanceTimersByTime(60_000)
  expect(vi.getTimerCount()).toBe(0)

  start('')
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  vi.advanceTimersByTime(1000)
  expect(vi.getTimerCount()).toBe(0)
  hidden.mockRestore()
})

test.each([
  ['a row that is used again for another patient', '陈景行', '江望舒', 0],
  ['a counter that goes up', '每次1片', '每次2片', FINGER.length],
])('%s', (_, before, after, count) => {
  start(row(before))
  const text = document.querySelector('p')
  if (text) text.textContent = after
  expect(tap(buttonOf())).toBe(count)
})

test('a tap elsewhere counts, and so does a key, and one beside the first where nothing has changed', () => {
  const startWithTwo = () => start(row('陈景行') + row('江望舒'))
  startWithTwo()
  expect(tap(buttonOf(1), { x: 180 })).toBe(FINGER.length)

  startWithTwo()
  expect(tap(buttonOf(1))).toBe(0)
  buttonOf()?.click()
  expect(heard).toEqual(['click'])

  startWithTwo()
  expect(tap(buttonOf(1), { after: 500 })).toBe(FINGER.length)
})

test('typing ends the pause for taps, and “返回” has none on any page', () => {
  const late = { after: 500 }
  for (const [Typed, count] of [
    [InputEvent, FINGER.length],
    [Event, 0],
  ] as const) {
    start(row('陈景行') + row('江望舒'))
    removeFirst()
    buttonOf()?.dispatchEvent(new Typed('input', { bubbles: true }))
    expect(tap(buttonOf(), late)).toBe(count)
  }

  start('<button aria-label="返回"></button>')
  document.body.innerHTML = '<button aria-label="返回"></button>'
  expect(tap(buttonOf(), late)).toBe(FINGER.length)
})

test('of a mouse, the second half of a double click is dropped, and two quick clicks are not', () => {
  start('')
  const click = (place: number, count: number) => tap(buttonOf(place), { isFinger: false, count })
  document.body.innerHTML = row('陈景行') + row('江望舒')
  click(0, 1)
  expect(click(1, 1)).toBe(MOUSE.length)
  click(0, 1)
  click(1, 2)
  expect(heard).toEqual(['pointerdown', 'pointerup'])
})
