/** Fen as yuan with two decimals: 250 gives "2.50", a missing amount "0.00". */
export function splitToYuan(fen?: number | string | null): string {
  return ((Number(fen) || 0) / 100).toFixed(2)
}

/** @public Fen as yuan with two decimals, like `splitToYuan`, but less than one fen counts as nothing. */
export function toYuan(fen?: number | string | null): string {
  return splitToYuan(Math.trunc(Number(fen)) ? fen : 0)
}
