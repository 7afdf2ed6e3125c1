import { parseJson } from '@/common/json'
import { popList } from '@/common/repeatOptions'

export interface ClinicHours {
  /** The days on which the clinic is open: 0 chosen weekdays, 1 every day, 2 working days, 3 weekends. */
  receptionPeriodType?: number | string
  /** The chosen weekdays as a JSON text. `receptionPeriodTime` has the hours, also as a JSON text. */
  receptionPeriodDate?: string
  receptionPeriodTime?: string
}

interface Period {
  startTime?: string
  endTime?: string
  showTime?: string
  showAllTime?: string
}

/** When a personal clinic is open, such as "每周一、三 09:00~18:00". */
export function onlineTime({
  receptionPeriodType,
  receptionPeriodDate,
  receptionPeriodTime,
}: ClinicHours = {}) {
  const NOT_SET = '医生暂未设置'
  const period = parseJson<Period>(receptionPeriodTime)
  if (!period) return NOT_SET
  if (period.showAllTime && period.showTime) return period.showAllTime
  const choice = popList.find(({ val }) => String(val) === String(receptionPeriodType))
  if (!choice || !period.startTime) return NOT_SET
  const hours = `${period.startTime}~${period.endTime ?? ''}`
  if (!choice.child) return `${choice.name} ${hours}`
  const days = parseJson<{ name?: string }[]>(receptionPeriodDate)
  const names = Array.isArray(days) ? days.map(({ name }) => name).join('、') : ''
  return `每周${names.replaceAll('周', '')} ${hours}`
}
