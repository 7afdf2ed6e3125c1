/** Whether an answer ends in its unit already, as "130mg" does. */
export const statesUnit = (answer: number | string, unit: string) =>
  String(answer).trim().toLowerCase().endsWith(unit.toLowerCase())

/** Letters behind a number, as in "0.21g" and "40mg d1-3", but for "2E3" and "11x9". Carboplatin goes by "AUC=5". */
const OWN_UNIT = /\d\s*(?!e[+-]?\d|x\s*\d)[\p{L}%]|\bauc\b/iu

/** An answer with its unit, unless it has one of its own. */
export const measured = (answer: string, unit: string) =>
  statesUnit(answer, unit) || OWN_UNIT.test(answer) ? answer : answer + unit
