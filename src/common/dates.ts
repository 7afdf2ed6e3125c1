import dayjs from 'dayjs'
import { redrawEvery } from './runningTime'

/** A time, as the functions below take it: milliseconds since 1970, a `Date`, or a date text. */
type Time = number | string | Date

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** By how much the device's clock is ahead of the server's. */
let clockOffset = 0

/**
 * Sets the offset between the phone's clock and the server's. `now` is the server's time, which comes with each reply.
 */
export function dateDiff(now: number): void {
  clockOffset = Date.now() - now
}

/**
 * A time of the phone's clock, or now, converted to the server's clock. Only a converted time can be compared with one
 * that the server gives.
 */
export const serverTime = (moment = Date.now()) => moment - clockOffset

export const twoDigits = (value: number) => String(value).padStart(2, '0')

const DAY_TEXT = /^(\d{4})[-/.年](\d{1,2})(?:[-/.月](\d{1,2}))?[月日]?(?:[ T].*)?$/

/** The day of a date text: "2026-10-02" also for "2026/10/2 08:00" and "2026年10月2日". */
export function dayOf(time?: string | null): string {
  const [, ...parts] = DAY_TEXT.exec(time?.trim() ?? '') ?? []
  return parts.flatMap((part) => part?.padStart(2, '0') ?? []).join('-') || (time?.split(' ')[0] ?? '')
}

/** The day of a date text, or an empty text if the year is missing, as in "10月20日". */
export const fullDayOf = (time?: string | null) => (DAY_TEXT.test(time?.trim() ?? '') ? dayOf(time) : '')

/** The text by which a call sends a day. The server wants a time behind it: "2026-10-02 00:00:00". */
export const midnightOf = (day: string) => `${dayOf(day)} 00:00:00`

const offsetAt = (moment: number) => new Date(moment).getTimezoneOffset() * MINUTE

/**
 * A moment, or now, as the hospital's clock shows it, wherever the phone is. The server's texts are in that time
 * too, so this is what they are compared with.
 */
export function hospitalTime(moment = Date.now()) {
  const atHospital = moment + 8 * HOUR
  // The phone's offset from UTC is the one at the shifted time, since daylight saving time may begin or end in between.
  return dayjs(atHospital + offsetAt(atHospital + offsetAt(moment)))
}

/** The label before a time on a phone in another time zone than the hospital; empty in the hospital's own. */
export const hospitalZone = () => (offsetAt(Date.now()) === -8 * HOUR ? '' : '北京时间 ')

/** This moment, written as the server writes times. */
export const nowText = () => hospitalTime().format('YYYY-MM-DD HH:mm:ss')

/** Whether a time is a date text such as "2025-03-09 14:05:00", and not a number written as text. */
const isWritten = (time?: Time | null): time is string => typeof time === 'string' && !/^\d{10,}$/.test(time)

function readTime(time: Time | null | undefined) {
  const date = isWritten(time) ? dayjs(time) : hospitalTime(Number(time ?? NaN))
  return date.isValid() ? date : undefined
}

/** Writes a time by a pattern of dayjs, such as "YYYY-MM-DD HH:mm". Empty if the time is missing or unreadable. */
export const formatDate = (time: Time | null | undefined, pattern = 'YYYY-MM-DD') =>
  readTime(time)?.format(pattern) ?? ''

/**
 * A date text with a full day and one time. "2025-03-09 14:05-15:05" is none: a browser takes "-15:05" for a time zone.
 */
const MOMENT_TEXT = /^\d{4}[-/]\d{1,2}[-/]\d{1,2}[ T]+\d{1,2}:\d{2}(:\d{2}.*)?$/

/** A moment in a record or on a card: "2025-03-09 14:05". A text without a full date and a time stays as it is. */
export function momentText(time?: Time | null): string {
  const text = formatDate(time, 'YYYY-MM-DD HH:mm')
  return isWritten(time) && !(text && MOMENT_TEXT.test(time)) ? time : text
}

function relativeText(age: number): string {
  if (age < MINUTE) return '刚刚'
  if (age < HOUR) return `${Math.floor(age / MINUTE)}分钟前`
  if (age < DAY) return `${Math.floor(age / HOUR)}小时前`
  return `${Math.floor(age / DAY)}天前`
}

function recentOrDated(time: Time | null | undefined, pattern: string): string {
  const date = readTime(time)
  if (!date) return ''
  const now = hospitalTime(serverTime())
  const age = now.diff(date)
  redrawEvery(age <= 3 * DAY ? 'minute' : 'day')
  if (age <= 3 * DAY) return relativeText(age)
  return date.format(date.year() < now.year() ? `YYYY-${pattern}` : pattern)
}

/** The time of a list item: "2小时前" up to three days, then "12-28 09:05", with the year if it is not this one. */
export const dateFormat = (time?: Time | null) => recentOrDated(time, 'MM-DD HH:mm')

/** Like `dateFormat`, without the time of day. */
export const dateFrom = (time?: Time | null) => recentOrDated(time, 'MM-DD')

/** A chat time: "09:05" today, "12-28 09:05" this year, else with the year. No time means now. */
export function imDateFormat(time?: Time | null): string {
  redrawEvery('day')
  const now = hospitalTime()
  const date = time ? readTime(time) : now
  if (!date) return ''
  if (date.isSame(now, 'day')) return date.format('HH:mm')
  return date.format(date.isSame(now, 'year') ? 'MM-DD HH:mm' : 'YYYY-MM-DD HH:mm')
}

/** @public A duration as "01:02:05", or "02:05" under an hour. */
export function formatTime(seconds?: number): string {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds) || seconds < 0) return '00:00:00'
  const parts = [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(Math.floor)
  return parts
    .slice(seconds < 3600 ? 1 : 0)
    .map(twoDigits)
    .join(':')
}

/** @public Seconds as hours: 900 gives "0.25", a missing number "0". */
export function secondToHour(seconds?: number | null): string {
  return seconds && seconds > 0 ? (seconds / 3600).toFixed(2) : '0'
}
