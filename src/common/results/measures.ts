/** Whether an answer ends in its unit already, as "130mg" does. */
export const statesUnit = (answer: number | string, unit: string) =>
  String(answer).trim().toLowerCase().endsWith(unit.toLowerCase())

/** An answer with its unit, which is not said twice. */
export const measured = (answer: string, unit: string) => (statesUnit(answer, unit) ? answer : answer + unit)
