import dayjs from 'dayjs'
import type { ReceptionDay, ReceptionRule, ServiceProduct } from '@/common/team'
import type { UserInfo } from '@/common/user'
import type { MdtVerdict } from '@/features/teams/api'
import { consultationsIn } from '../seed/consultations'
import { dateText, timeText, weekdayText } from '../seed/dates'
import { membersOf, type StoredTeam } from '../seed/teams'
import { userOf } from '../seed/users'
import type { World } from '../world'

/** How long a clinic's reception takes if no duration is set. */
const SINGLE_MINUTES = 30

/** Whether the doctor has signed the online reception agreement. */
export const hasSigned = (user: UserInfo) => user.userReception?.esignStatus ?? user.physician?.isRecorded

/** The days on which a clinic receives patients by this rule. */
export function daysOf({ receptionTimeType, startDate, endDate, repeatConfig }: ReceptionRule) {
  const first = dayjs(startDate)
  const isSingle = receptionTimeType === 'StartTime'
  const length = isSingle ? 1 : dayjs(endDate).diff(first, 'day') + 1
  return Array.from({ length }, (_, index) => first.add(index, 'day'))
    .filter((day) => isSingle || repeatConfig?.includes(day.day() || 7))
    .map((day) => day.format('YYYY-MM-DD'))
}

function minutesOf(time = '') {
  const [hour = 0, minute = 0] = time.split(':').map(Number)
  return hour * 60 + minute
}

const endOf = (rule: ReceptionRule) =>
  rule.endTime ? minutesOf(rule.endTime) : minutesOf(rule.startTime) + SINGLE_MINUTES

export function receptionsOverlap(one: ReceptionRule, other: ReceptionRule) {
  const days = new Set(daysOf(one))
  return (
    minutesOf(one.startTime) < endOf(other) &&
    minutesOf(other.startTime) < endOf(one) &&
    daysOf(other).some((day) => days.has(day))
  )
}

function comingDays(rules: ReceptionRule[]): ReceptionDay[] {
  const dates = [...new Set(rules.flatMap(daysOf))].filter((date) => date >= dateText()).sort()
  return dates.map((date) => ({
    date,
    dayOfWeek: weekdayText(date),
    info: rules
      .filter((rule) => daysOf(rule).includes(date))
      .map(({ startTime, endTime }) => [startTime, endTime].filter(Boolean).join('-'))
      .sort(),
  }))
}

interface Seat {
  userId?: string
  receptionAmountYuan?: number
}

/** The price of a clinic with these members, and the reasons why it can't receive patients yet. */
export function judgeClinic(world: World, team: StoredTeam, seats: Seat[]): MdtVerdict {
  const doctors = seats.flatMap(({ userId, receptionAmountYuan = 0 }) =>
    userId ? { user: userOf(world, userId), amount: receptionAmountYuan * 100 } : [],
  )
  const warnMessage = [
    doctors.length < 2 && '团队成员不足2人',
    ...doctors.flatMap(({ user, amount }) => [
      !hasSigned(user) && `${user.physician?.name}未签署在线接诊协议`,
      !amount && `${user.physician?.name}未设置接诊金额`,
    ]),
    !team.serviceProduct?.receptionTimeSetting?.length && '团队接诊时间尚未保存',
  ].filter((text) => text !== false)
  const servicePrice = doctors.reduce((sum, { amount }) => sum + amount, 0) || undefined
  return { servicePrice, serviceStatus: !warnMessage.length, warnMessage }
}

// Whether a rule is for one date, as the slots of the settings page and the single times of the wizard are.
const isSlot = (rule: ReceptionRule) => rule.receptionTimeType === 'StartTime'

function slotsOf(world: World, { id, serviceProduct }: StoredTeam) {
  const singleReceptionDuration = Number(serviceProduct?.singleReceptionDuration) || SINGLE_MINUTES
  const booked = consultationsIn(world).filter((order) => order.teamId === id && !order.cancelledAt)
  const serviceProductReceptionList = serviceProduct?.receptionTimeSetting?.filter(isSlot).map((rule) => {
    const start = dayjs(rule.startDate).add(minutesOf(rule.startTime), 'minute')
    return {
      serviceProductStartTime: timeText(start.valueOf()),
      serviceProductEndTime: timeText(start.add(singleReceptionDuration, 'minute').valueOf()),
      inUse: booked.some(({ startsAt }) => start.isSame(startsAt)),
    }
  })
  return { singleReceptionDuration, serviceProductReceptionList }
}

/** An MDT clinic's stored service, with its dated slots and their duration replaced by those that were sent. */
export function withSlots({ serviceProduct }: StoredTeam, sent: ServiceProduct): ServiceProduct {
  const weekly = serviceProduct?.receptionTimeSetting?.filter((rule) => !isSlot(rule)) ?? []
  const slots = (sent.serviceProductReceptionList ?? []).map(
    ({ serviceProductStartTime: start }): ReceptionRule => ({
      receptionTimeType: 'StartTime',
      startDate: dayjs(start).format('YYYY-MM-DD 00:00:00'),
      startTime: dayjs(start).format('HH:mm'),
    }),
  )
  return {
    singleReceptionDuration: sent.singleReceptionDuration,
    receptionTimeSetting: [...weekly, ...slots],
  }
}

/** An MDT clinic's service as the server sends it. */
export function serviceOf(world: World, team: StoredTeam): ServiceProduct {
  const { servicePrice, serviceStatus } = judgeClinic(world, team, membersOf(world, team.id))
  const receptionTimeGroupList = comingDays(team.serviceProduct?.receptionTimeSetting ?? [])
  return {
    ...team.serviceProduct,
    ...slotsOf(world, team),
    servicePrice,
    serviceStatus,
    receptionTimeGroupList,
  }
}
