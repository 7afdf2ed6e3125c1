import type { Indicator } from './api'

/** An indicator as lab records title it: "白细胞（WBC）". */
export function indicatorLabel({ keyIndicators = '', shortKeyIndicators }: Indicator): string {
  return shortKeyIndicators ? `${keyIndicators}（${shortKeyIndicators}）` : keyIndicators
}

/** An indicator as the warning screens show it: "白细胞(WBC)". */
export function indicatorName({ keyIndicators = '', shortKeyIndicators }: Indicator): string {
  return keyIndicators && shortKeyIndicators ? `${keyIndicators}(${shortKeyIndicators})` : keyIndicators
}
