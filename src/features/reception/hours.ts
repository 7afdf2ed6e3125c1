import { isRecord, parseJson } from '@/common/json'
import { popList } from '@/common/repeatOptions'
import type { SubOption } from '@/components/fields/choice'
import type { ClinicHours } from '@/features/doctors/clinicHours'
import type { Hours } from './api'

export const CUSTOM = 0

export function readHours({
  receptionPeriodType,
  receptionPeriodDate,
  receptionPeriodTime,
}: ClinicHours = {}): Hours {
  const days = parseJson<SubOption[]>(receptionPeriodDate)
  const time = parseJson(receptionPeriodTime)
  return {
    // The period may come as text.
    receptionPeriodType: popList.find(({ val }) => String(val) === String(receptionPeriodType))?.val ?? null,
    receptionPeriodDate: Array.isArray(days) ? days : [],
    receptionPeriodTime: isRecord(time) ? time : {},
  }
}

/** The period's name; for the custom one, what `custom` makes of its days, such as "一、三、五". */
function periodName({ receptionPeriodType, receptionPeriodDate }: Hours, custom: (days: string) => string) {
  if (receptionPeriodType !== CUSTOM)
    return popList.find(({ val }) => val === receptionPeriodType)?.name ?? ''
  return custom(
    (receptionPeriodDate ?? [])
      .map(({ name }) => name)
      .join('、')
      .replaceAll('周', ''),
  )
}

export const periodText = (hours: Hours) => periodName(hours, (days) => `自定义（周${days}）`)

/** The time record with the texts that patients are shown. */
export function publishedTime(hours: Hours) {
  const showWeek = periodName(hours, (days) => `每周${days}`)
  const showAllTime = showWeek && `${showWeek} ${hours.receptionPeriodTime.showTime ?? ''}`
  return { ...hours.receptionPeriodTime, showWeek, showAllTime }
}
