import { expect, test, vi } from 'vitest'
import { deviceSwitch } from './capture'
import { bestOf, gradeLink } from './network'

test('a device that is switched off while it waits for permission never goes live', async () => {
  const source = Object.assign(new EventTarget(), { stop: vi.fn() }) as unknown as MediaStreamTrack
  let grant = () => {}
  const permission = new Promise<void>((resolve) => (grant = resolve))
  const start = () => permission.then(() => ({ source, track: source, stop() {} }))
  const device = deviceSwitch(start, { changed() {}, failed() {} })

  const on = device.set(true)
  await device.set(false)
  grant()
  expect(await on).toBe(false)
  expect(source.stop).toHaveBeenCalled()
})

test.each([
  [0.02, 0, 'excellent'],
  [0.4, 0, 'poor'],
  [0.02, 0.2, 'bad'],
  [2, 0, 'veryBad'],
  [undefined, 0, 'undetermined'],
])('a round trip of %s s with a loss of %s is %s', (currentRoundTripTime, fractionLost, quality) => {
  const route = { type: 'candidate-pair', nominated: true, currentRoundTripTime }
  expect(gradeLink([route, { type: 'remote-inbound-rtp', fractionLost }])).toBe(quality)
})

test("one member's bad connection is not reported as a bad network", () => {
  expect(bestOf(['veryBad', 'undetermined', 'good'])).toBe('good')
})
