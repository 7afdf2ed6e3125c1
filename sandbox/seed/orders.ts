export interface StoredOrder {
  id: string
  number: string
  teamId: string
  patientId: string
  /** The price of the order, in fen. */
  fee: number
  paidAt: number
  confirmedAt?: number
  endedAt?: number
  cancelledAt?: number
  cancelReason?: string
}

/** Gives each seeded order a number to show. */
export const withOrderNumbers = <Row>(prefix: string, rows: Row[]) =>
  rows.map((row, index) => ({ ...row, number: `${prefix}${880_201_460_100 + index * 37}` }))
