export interface StoredOrder {
  id: string
  number: string
  teamId: string
  patientId: string
  /** In fen. */
  fee: number
  paidAt: number
  confirmedAt?: number
  endedAt?: number
  cancelledAt?: number
  cancelReason?: string
}

export const numbered = <Row>(prefix: string, rows: Row[]) =>
  rows.map((row, index) => ({ ...row, number: `${prefix}${880_201_460_100 + index * 37}` }))
