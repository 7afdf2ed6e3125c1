import dayjs from 'dayjs'
import { hospitalTime } from '@/common/dates'
import type { ServiceProduct } from '@/common/team'
import type { ReceptionDuration } from './api'

export const MAX_SLOTS = 15
export const SLOT_CONFLICT = '接诊时间冲突，请重新选择'

/** One dated reception of an MDT clinic. */
export interface Slot {
  /** When the reception starts, as "YYYY-MM-DD HH:mm". */
  time: string
  /** Whether a patient has booked the reception. */
  inUse?: boolean
  /** Whether the server already has the reception; a new one is not saved yet. */
  old?: boolean
}

export interface ClinicSchedule {
  /** How long one reception takes, in minutes. */
  duration?: ReceptionDuration['value']
  slots: Slot[]
  /** Whether the doctor has changed the schedule. Until then, its times are not checked. */
  isTouched?: boolean
}

export const scheduleOf = (product?: ServiceProduct): ClinicSchedule => ({
  duration: product?.singleReceptionDuration,
  slots: (product?.serviceProductReceptionList ?? []).map(({ serviceProductStartTime, inUse }) => ({
    time: dayjs(serviceProductStartTime).format('YYYY-MM-DD HH:mm'),
    inUse,
    old: true,
  })),
})

export const chosenDuration = ({ duration }: ClinicSchedule, choices: ReceptionDuration[]) =>
  choices.find(({ value }) => String(value) === String(duration))

const endOf = ({ time }: Slot, choice?: ReceptionDuration) =>
  dayjs(time).add(Number(choice?.hour ?? 0) * 60, 'minute')

/** For each slot, whether it collides with one before it in the list on the same day. */
export function conflictsOf(schedule: ClinicSchedule, choices: ReceptionDuration[]) {
  const { slots, duration, isTouched } = schedule
  const choice = chosenDuration(schedule, choices)
  // The shortest pause between two receptions, in seconds: one for each minute that a reception takes.
  const leastGap = Number(duration) || 0

  function collide(one: Slot, other: Slot) {
    const [first, second] = one.time < other.time ? [one, other] : [other, one]
    return (
      dayjs(one.time).isSame(other.time, 'day') &&
      dayjs(second.time).diff(endOf(first, choice), 'second') < leastGap
    )
  }

  return slots.map((slot, at) => !!isTouched && slots.slice(0, at).some((earlier) => collide(earlier, slot)))
}

export function scheduleFault(schedule: ClinicSchedule, choices: ReceptionDuration[]) {
  const { slots, isTouched } = schedule
  const choice = chosenDuration(schedule, choices)
  if (!choice) return '请选择单次接诊时长'
  if (!slots.length) return '请选择团队接诊时间'
  if (isTouched && slots.every((slot) => endOf(slot, choice).isBefore(hospitalTime())))
    return '请选择有效的团队接诊时间'
  if (conflictsOf(schedule, choices).some((conflicts, at) => conflicts && !slots[at]?.old))
    return SLOT_CONFLICT
}

export const serviceProductOf = (
  schedule: ClinicSchedule,
  choices: ReceptionDuration[],
  loaded?: ServiceProduct,
): ServiceProduct => ({
  ...loaded,
  singleReceptionDuration: Number(schedule.duration),
  serviceProductReceptionList: schedule.slots.map((slot) => ({
    serviceProductStartTime: `${slot.time}:00`,
    serviceProductEndTime: endOf(slot, chosenDuration(schedule, choices)).format('YYYY-MM-DD HH:mm:00'),
  })),
})
