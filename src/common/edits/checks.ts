/**
 * What a check says about the draft:
 * - true passes it.
 * - false ends the save. So does undefined, which says that the doctor has ended it.
 * - "changed": the check has changed the draft, so the other checks look at the new one.
 * - "late": the check has taken as long as a doctor takes for an answer, so all checks look anew.
 */
export type Verdict = boolean | undefined | 'changed' | 'late'

/** A draft goes out once every check has passed it as it is by then. Resolves with true, or with the verdict that ended it. */
export async function passesAll(checks: readonly (() => Promise<Verdict>)[]) {
  let left = checks
  while (left[0]) {
    const at = checks.indexOf(left[0])
    const verdict = await left[0]()
    if (!verdict) return verdict
    if (verdict === 'late') left = checks
    else if (verdict === 'changed') left = [...checks.slice(at + 1), ...checks.slice(0, at)]
    else left = left.slice(1)
  }
  return true
}
