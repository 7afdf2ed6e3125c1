import dayjs from 'dayjs'
import { dayOf, hospitalTime, midnightOf } from '@/common/dates'
import { WEEKDAYS } from '@/common/repeatOptions'
import type { ReceptionRule } from '@/common/team'
import type { ReceptionRuleCheckBody } from '../api'

/** The names of weekdays, given by number. Monday is 1. */
export const weekTextOf = (days: number[] = []) => days.map((day) => WEEKDAYS[day - 1]).join('、')

/** Whether a reception rule is for a single date, not for every week. */
export const isSingle = (rule: ReceptionRule) => rule.receptionTimeType === 'StartTime'

export const startOf = (rule: ReceptionRule) =>
  dayjs(`${dayOf(rule.startDate)} ${rule.startTime ?? ''}`.trim())

export const isPast = (rule: ReceptionRule) => startOf(rule).isBefore(hospitalTime())

/**
 * A clinic's reception rule as the screens show it. A weekly rule has dates without a time, and its weekdays in the
 * order in which they were chosen.
 */
export const shownRule = (rule: ReceptionRule): ReceptionRule =>
  isSingle(rule)
    ? rule
    : {
        ...rule,
        startDate: dayOf(rule.startDate),
        endDate: dayOf(rule.endDate),
        weekText: weekTextOf(rule.repeatConfig),
      }

/** A clinic's reception rule as the server takes it: its dates have a time, midnight. */
export const wireRule = (rule: ReceptionRule): ReceptionRule => ({
  ...shownRule(rule),
  startDate: rule.startDate && midnightOf(rule.startDate),
  endDate: rule.endDate && midnightOf(rule.endDate),
})

export function ruleText(rule: ReceptionRule) {
  const { startDate, endDate, weekText, startTime = '', endTime = '' } = shownRule(rule)
  if (isSingle(rule)) return `${dayOf(startDate)} ${startTime}`
  const holidays = rule.skipHolidays ? '\n节假日自动取消接诊' : ''
  return `${startDate}~${endDate}\n每${weekText} ${startTime}-${endTime}${holidays}`
}

/** Identifies a rule, which has no id, by its first day and its hours. Its weekdays may have been changed. */
export const ruleKey = ({ startDate, startTime, endTime }: Partial<ReceptionRule>) =>
  startDate && [dayOf(startDate), startTime, endTime].join(' ')

export function weeklyFault({ startDate, endDate, repeatConfig, startTime, endTime }: ReceptionRule) {
  if (!startDate) return '请选择开始日期'
  if (!endDate) return '请选择结束日期'
  if (!repeatConfig?.length) return '请选择重复日期'
  if (!startTime || !endTime) return '请选择单次接诊时间'
}

export interface RuleEdit {
  type: ReceptionRuleCheckBody['operationType']
  /** The index of the rule that is changed or deleted. */
  index: number
  rule: ReceptionRule
}

/**
 * The body of `/team/checkReceptionTimeEffective`, which checks an edited rule against the saved ones. The old version
 * of a changed rule is left out.
 */
export function ruleCheckBody(rules: ReceptionRule[], { type, index, rule }: RuleEdit) {
  const operation = wireRule(rule)
  return {
    savedReceptionTimeSetting: rules
      .map((saved, at) => ({ ...wireRule(saved), code: `时间${at + 1}` }))
      .filter((_, at) => type !== 'Update' || at !== index),
    operationReceptionTimeSetting: { ...operation, endDate: operation.endDate || null },
    operationType: type,
  }
}

export function applyEdit(rules: ReceptionRule[], { type, index, rule }: RuleEdit) {
  if (type === 'Add') return [...rules, rule]
  return rules.flatMap((old, at) => (at !== index ? old : type === 'Update' ? rule : []))
}
