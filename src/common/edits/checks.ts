/**
 * The result of one check of a draft:
 * - true: the draft passes.
 * - false or undefined: the save ends. Undefined means that the doctor has cancelled it.
 * - "changed": the check has changed the draft, so all other checks run again.
 * - "late": the check took as long as a doctor takes to answer, so all checks run again.
 */
export type Verdict = boolean | undefined | 'changed' | 'late'

/**
 * Runs the checks until each has passed the latest draft. Resolves with true, or with the verdict that ended the save.
 */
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
