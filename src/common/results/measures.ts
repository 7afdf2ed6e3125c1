/** Whether an answer in a record ends in its unit already, as "130mg" does. */
export const statesUnit = (answer: number | string, unit: string) =>
  String(answer).trim().toLowerCase().endsWith(unit.toLowerCase())

/**
 * An answer with a unit of its own: letters after a number, as in "0.21g" and "40mg d1-3", but not "2E3" or "11x9". The
 * dose of carboplatin is written as "AUC=5".
 */
const OWN_UNIT = /\d\s*(?!e[+-]?\d|x\s*\d)[\p{L}%]|\bauc/iu
/** A dose with a note on how it is given: "75 d1", "1.5 bid" or "130(85mg/m²)". The unit belongs between the two. */
const GIVEN = /^([\d.,]+)\s*(?=[(（](?![a-z])|[btq]id|q[dnwo\d]|d\d|iv|po\b)/i

/** An answer in a record followed by its unit, unless it has one of its own. */
export function answerWithUnit(answer: string, unit: string): string {
  if (statesUnit(answer, unit)) return answer
  if (GIVEN.test(answer)) return answer.replace(GIVEN, `$1${unit} `)
  return OWN_UNIT.test(answer) ? answer : answer + unit
}
