import dayjs, { type Dayjs } from 'dayjs'
import { hospitalTime } from '@/common/dates'

/** A day as "YYYY-MM-DD" with two times of that day as "HH:mm", which compare as texts. */
export interface MeetingTime {
  date: string
  start: string
  end: string
}

export type StartOrEnd = 'start' | 'end'

const IN_THE_PAST = '会议时间不能小于当前时间'
const REVERSED = { start: '开始时间需小于结束时间', end: '结束时间需大于开始时间' }

/**
 * The proposed time: half an hour, which begins at a multiple of five minutes, at least five minutes from now. It ends
 * by midnight.
 */
export function defaultSchedule(now = hospitalTime()): MeetingTime {
  const start = now.minute(5 * (Math.ceil(now.minute() / 5) + 1))
  const end = start.add(30, 'minute')
  return {
    date: now.format('YYYY-MM-DD'),
    start: start.format('HH:mm'),
    end: end.isSame(start, 'day') ? end.format('HH:mm') : '23:59',
  }
}

/** Whether a moment, as "YYYY-MM-DD HH:mm", is before the current minute. */
export const isOver = (moment: string, now: Dayjs = hospitalTime()) => moment < now.format('YYYY-MM-DD HH:mm')

/** What is wrong with a schedule, worded for the time that was set: the start or the end. */
export function scheduleFault(schedule: MeetingTime, end: StartOrEnd, now?: Dayjs) {
  // A date in the past can't be picked, but the edited meeting may have been left for days.
  if (isOver(`${schedule.date} ${schedule[end]}`, now)) return IN_THE_PAST
  if (schedule.start > schedule.end) return REVERSED[end]
}

/** A date with its weekday, such as "2025年03月09日 周日". */
export const dateText = (date: string) =>
  date && `${dayjs(date).format('YYYY年MM月DD日')} 周${'日一二三四五六'[dayjs(date).day()]}`
