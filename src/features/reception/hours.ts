import { isRecord, parseJson } from '@/common/json'
import { popList } from '@/common/repeatOptions'
import type { SubOption } from '@/components/fields/choice'
import type { ClinicHours } from '@/features/doctors/clinicHours'
import type { Hours } from './api'

export const CUSTOM_PERIOD = 0

export function readHours({
  receptionPeriodType,
  receptionPeriodDate,
  receptionPeriodTime,
}: ClinicHours = {}): Hours {
  const days = parseJson<SubOption[]>(receptionPeriodDate)
  const time = parseJson(receptionPeriodTime)
  return {
    // The server may send the period's number as a text.
    receptionPeriodType: popList.find(({ val }) => String(val) === String(receptionPeriodType))?.val ?? null,
    receptionPeriodDate: Array.isArray(days) ? days : [],
    receptionPeriodTime: isRecord(time) ? time : {},
  }
}

/**
 * The days on which a doctor receives patients, as a text. For chosen weekdays, `custom` makes it from their names,
 * such as "一、三、五".
 */
function periodName({ receptionPeriodType, receptionPeriodDate }: Hours, custom: (days: string) => string) {
  if (receptionPeriodType !== CUSTOM_PERIOD)
    return popList.find(({ val }) => val === receptionPeriodType)?.name ?? ''
  return custom(
    (receptionPeriodDate ?? [])
      .map(({ name }) => name)
      .join('、')
      .replaceAll('周', ''),
  )
}

export const periodText = (hours: Hours) => periodName(hours, (days) => `自定义（周${days}）`)

/** The hours to save, with the texts that patients are shown. */
export function publishedTime(hours: Hours) {
  const showWeek = periodName(hours, (days) => `每周${days}`)
  const showAllTime = showWeek && `${showWeek} ${hours.receptionPeriodTime.showTime ?? ''}`
  return { ...hours.receptionPeriodTime, showWeek, showAllTime }
}
