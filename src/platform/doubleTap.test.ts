import { expect, test } from 'vitest'
import { dropStrayHalves } from './doubleTap'

const heard: string[] = []
const FINGER = ['pointerdown', 'touchstart', 'pointerup', 'touchend', 'mousedown', 'mouseup', 'click']
const MOUSE = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']
dropStrayHalves()
for (const type of FINGER) addEventListener(type, () => heard.push(type), true)

let clock = 0

function tap(target: Element | null, { after = 200, x = 100, isFinger = true, count = 1 } = {}) {
  clock += after
  heard.length = 0
  for (const type of isFinger ? FINGER : MOUSE) {
    const pointerType = isFinger ? 'touch' : 'mouse'
    const at = { clientX: x, clientY: 100, bubbles: true, cancelable: true }
    const event = new PointerEvent(type, { ...at, pointerType, isPrimary: true, detail: count })
    Object.defineProperty(event, 'timeStamp', { value: clock })
    target?.dispatchEvent(event)
  }
  return heard.length
}

const row = (name: string) => `<li><p>${name}</p><button>维持入组</button></li>`
const buttonOf = (place = 0) => document.querySelectorAll('button')[place] ?? null

function start(html: string) {
  clock += 1000
  document.body.innerHTML = html
  tap(buttonOf())
}

test('nothing hears of the half that hits the next row, however often it is tapped', () => {
  start(row('陈景行') + row('江望舒'))
  document.querySelector('li')?.remove()
  expect(tap(buttonOf())).toBe(0)
  expect(tap(buttonOf(), { after: 300 })).toBe(0)
  expect(tap(buttonOf(), { after: 500 })).toBe(FINGER.length)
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

test('a quick tap elsewhere counts, and so does a key', () => {
  start(row('陈景行') + row('江望舒'))
  expect(tap(buttonOf(1), { x: 180 })).toBe(FINGER.length)

  start(row('陈景行') + row('江望舒'))
  expect(tap(buttonOf(1))).toBe(0)
  buttonOf()?.click()
  expect(heard).toEqual(['click'])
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
