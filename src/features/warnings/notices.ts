import type { NoticeSlot } from './api'

/** A time of day for notices, as the doctor ticks it in the editor of a warning. */
export interface EditedSlot extends NoticeSlot {
  checked: boolean
  /** The times of the slot as its label, such as "06:00-12:00". */
  showTimeStep: string
}

const SLOTS = [
  { showTimeStep: '06:00-12:00', startTimeStr: '06:00:00', endTimeStr: '12:00:00' },
  { showTimeStep: '12:00-18:00', startTimeStr: '12:00:00', endTimeStr: '18:00:00' },
  { showTimeStep: '18:00-24:00', startTimeStr: '18:00:00', endTimeStr: '24:00:00' },
  { showTimeStep: '不限(24小时)', startTimeStr: '00:00:00', endTimeStr: '23:59:59' },
]
const ALL_DAY = 3

const CHANNELS = [
  ['enableSms', '短信'],
  ['enableCall', '电话'],
  ['enableMail', '站内信'],
] as const

export const channelsOf = (slot: NoticeSlot) =>
  CHANNELS.flatMap(([field, label]) => (slot[field] ? label : []))

/** The times of a notice slot as text: "06:00-12:00". */
export const timesOf = ({ startTimeStr = '', endTimeStr = '' }: NoticeSlot) =>
  [startTimeStr, endTimeStr].map((time) => time.split(':').slice(0, 2).join(':')).join('-')

/** The notice slots after the doctor has ticked or unticked one. The whole day and its parts rule each other out. */
export const withTick = (slots: EditedSlot[], at: number, checked: boolean): EditedSlot[] =>
  slots.map((slot, index) => {
    if (index === at) return { ...slot, checked }
    const isRuledOut = index === ALL_DAY || at === ALL_DAY
    return isRuledOut ? { ...slot, checked: false, enableSms: false, enableCall: false } : slot
  })

/**
 * The four notice slots that the editor offers, filled in from the stored ones. A stored slot with other times gets a
 * row of its own below them.
 */
export function placeSlots(stored: NoticeSlot[] = []) {
  const blank = { checked: false, enableSms: false, enableCall: false, enableMail: false }
  let slots: EditedSlot[] = SLOTS.map((slot) => ({ ...slot, ...blank, earlyWarningSettingType: 'System' }))
  const others: EditedSlot[] = []
  for (const slot of stored) {
    const showTimeStep = timesOf(slot)
    const at = SLOTS.findIndex((fixed) => timesOf(fixed) === showTimeStep)
    const fixed = SLOTS[at]
    if (at === ALL_DAY) slots = withTick(slots, at, true)
    if (fixed) slots[at] = { ...slot, ...fixed, checked: true }
    else others.push({ ...slot, showTimeStep, checked: true })
  }
  return [...slots, ...others]
}
