import { flagOf } from '@/common/labResults'
import type { Indicator, IndicatorRange, WarningEntry } from './api'

/** An indicator as lab records title it: "白细胞（WBC）". */
export function indicatorLabel({ keyIndicators = '', shortKeyIndicators }: Indicator): string {
  return shortKeyIndicators ? `${keyIndicators}（${shortKeyIndicators}）` : keyIndicators
}

/** An indicator as the warning screens show it: "白细胞(WBC)". */
export function indicatorName({ keyIndicators = '', shortKeyIndicators }: Indicator): string {
  return keyIndicators && shortKeyIndicators ? `${keyIndicators}(${shortKeyIndicators})` : keyIndicators
}

/** The range of an indicator that a lab record titles so. */
export const rangeFor = (title: string | undefined, ranges: readonly IndicatorRange[]) =>
  ranges.find((range) => indicatorLabel(range) === title)

/** What raised a warning is abnormal, even where its range does not tell the side. */
export const warningFlag = (entry: Omit<WarningEntry, 'id'>) =>
  flagOf({ ...entry, title: indicatorLabel(entry), abnormal: true }, entry.keyIndicatorsCTCAE)
