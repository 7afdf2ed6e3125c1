/** Whether an answer ends in its unit already, as "130mg" does. */
export const statesUnit = (answer: number | string, unit: string) =>
  String(answer).trim().toLowerCase().endsWith(unit.toLowerCase())

/** Letters behind a number, as in "0.21g" and "40mg d1-3", but for "2E3" and "11x9". Carboplatin goes by "AUC=5". */
const OWN_UNIT = /\d\s*(?!e[+-]?\d|x\s*\d)[\p{L}%]|\bauc/iu
/** The number of "75 d1", "1.5 bid" and "130(85mg/m²)": its unit belongs before how it is given. */
const GIVEN = /^([\d.,]+)\s*(?=[(（](?![a-z])|[btq]id|q[dnwo\d]|d\d|iv|po\b)/i

/** An answer with its unit, unless it has one of its own. */
export function answerWithUnit(answer: string, unit: string): string {
  if (statesUnit(answer, unit)) return answer
  if (GIVEN.test(answer)) return answer.replace(GIVEN, `$1${unit} `)
  return OWN_UNIT.test(answer) ? answer : answer + unit
}
