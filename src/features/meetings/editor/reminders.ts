import type { MeetingReminder, StoredReminder } from '../api'

export const remindDateList = [
  { value: 'Start', name: '开始时' },
  { value: 'Minutes15', name: '开会前15分钟' },
  { value: 'Minutes30', name: '开会前30分钟' },
  { value: 'Hour1', name: '开会前1小时' },
  { value: 'Hour2', name: '开会前2小时' },
  { value: 'Day1', name: '开会前1天' },
  { value: 'Day2', name: '开会前2天' },
  { value: 'Day7', name: '开会前7天' },
] as const

export const remindTypeList = [
  { value: 'Message', name: '短信', flag: 'isMessage' },
  { value: 'System', name: '系统消息', flag: 'isSystem' },
  { value: 'All', name: '系统消息+短信' },
] as const

export const CUSTOM_TIME = 'Customize'

const [SMS, SYSTEM, BOTH] = remindTypeList
export const CHANNELS = [SMS, SYSTEM]

type Channels = Pick<MeetingReminder, 'isMessage' | 'isSystem'>

/**
 * The fields that say how a reminder is sent, by SMS or system message. If neither is chosen, `noticeType` is empty,
 * and the reminder can't be saved.
 */
export function channelFields({ isMessage, isSystem }: Channels) {
  const type = isMessage ? (isSystem ? BOTH : SMS) : isSystem ? SYSTEM : undefined
  return { isMessage, isSystem, noticeType: type?.value ?? '', noticeTypeDesc: type?.name ?? '' }
}

/** A reminder's time fields. A custom time stays on record when a fixed one replaces it. */
export const timeFields = (timeType?: string, specificTime = '') => ({
  timeType,
  specificTime,
  timeTypeDesc:
    timeType === CUSTOM_TIME
      ? specificTime
      : (remindDateList.find(({ value }) => value === timeType)?.name ?? ''),
})

export const readReminder = (stored: StoredReminder): MeetingReminder => ({
  ...stored,
  ...timeFields(stored.timeType, stored.specificTime),
  ...channelFields({ isMessage: stored.noticeType !== 'System', isSystem: stored.noticeType !== 'Message' }),
})

/** The reminder to add after these: one step earlier than the last. */
export function nextReminder(reminders: readonly MeetingReminder[]): MeetingReminder {
  const last = reminders.at(-1)
  const row = last ? remindDateList.findIndex(({ value }) => value === last.timeType) + 1 : 1
  const time = remindDateList[Math.min(row, remindDateList.length - 1)]
  return readReminder({ timeType: time?.value, noticeType: 'System' })
}
