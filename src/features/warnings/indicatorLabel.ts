import type { IndicatorRange } from './api'

/** An indicator as lab records title it: "白细胞（WBC）". */
export function indicatorLabel({ keyIndicators = '', shortKeyIndicators }: IndicatorRange): string {
  return shortKeyIndicators ? `${keyIndicators}（${shortKeyIndicators}）` : keyIndicators
}
