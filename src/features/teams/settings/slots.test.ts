import { expect, test } from 'vitest'
import { conflictsOf, serviceProductOf, scheduleFault, type ClinicSchedule } from './slots'

const CHOICES = [
  { value: '60', text: '1小时', hour: 1 },
  { value: '90', text: '1.5小时', hour: 1.5 },
]

const schedule = (duration: number | undefined, ...times: string[]): ClinicSchedule => ({
  duration,
  slots: times.map((time) => ({ time: `2099-01-${time}` })),
  isTouched: true,
})

test.each<[number | undefined, string, boolean]>([
  [60, '01 10:30', true],
  [60, '01 11:00', true],
  [60, '01 09:00', true],
  [60, '01 11:01', false],
  [60, '02 10:00', false],
  [90, '01 11:31', true],
  [90, '01 11:32', false],
  [undefined, '01 10:00', false],
])('at %s minutes, a slot on the %s after one at 10:00 conflicts: %s', (duration, time, conflicts) => {
  expect(conflictsOf(schedule(duration, '01 10:00', time), CHOICES)).toEqual([false, conflicts])
})

const ended = { duration: 60, slots: [{ time: '2020-01-01 10:00', old: true }] }
const clashing = schedule(60, '01 10:00', '01 10:30')

test.each<[ClinicSchedule, string | undefined]>([
  [schedule(45, '01 10:00'), '请选择单次接诊时长'],
  [schedule(60), '请选择团队接诊时间'],
  [ended, undefined],
  [{ ...ended, isTouched: true }, '请选择有效的团队接诊时间'],
  [clashing, '接诊时间冲突，请重新选择'],
  [{ ...clashing, slots: clashing.slots.map((slot) => ({ ...slot, old: true })) }, undefined],
])('saving %j is stopped by %s', (given, fault) => expect(scheduleFault(given, CHOICES)).toBe(fault))

test('a slot past midnight ends on the next day', () => {
  expect(serviceProductOf(schedule(90, '01 23:00'), CHOICES).serviceProductReceptionList).toEqual([
    { serviceProductStartTime: '2099-01-01 23:00:00', serviceProductEndTime: '2099-01-02 00:30:00' },
  ])
})
