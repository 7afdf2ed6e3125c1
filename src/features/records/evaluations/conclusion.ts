import type { LesionKind } from './api'

export const CR = '完全缓解(CR)'
export const PR = '部分缓解(PR)'
export const SD = '疾病稳定(SD)'
export const PD = '疾病进展(PD)'
export const NE = '不可评价(NE)'
export const NA = '不适用(NA)'
export const IR = '未完全缓解(IR)'
export const NED = '无疾病证据(NED)'

const NO_PROGRESSION = [CR, IR, SD, NE, NA]

const WITHOUT_NEW_LESIONS: [target: string, nonTarget: string[], overall: string][] = [
  [CR, [CR, NA], CR],
  [CR, [IR, SD, NE], PR],
  [PR, NO_PROGRESSION, PR],
  [SD, NO_PROGRESSION, SD],
  [NE, NO_PROGRESSION, NE],
  [NA, [CR], CR],
  [NA, [IR], PR],
  [NA, [SD], SD],
  [NA, [NA], NED],
  [NA, [NE], NE],
]

/**
 * The overall conclusion that follows from the assessments of target, non-target and new lesions; undefined while one
 * is open, or for an answer outside the table.
 */
export function overallConclusion(answers: Record<LesionKind, string>) {
  const { targetLesion: target, nonTargetLesion: nonTarget, newTargetLesion: hasNew } = answers
  if (!target || !nonTarget || !hasNew) return undefined
  if (target === PD || nonTarget === PD || hasNew === '有') return PD
  return WITHOUT_NEW_LESIONS.find((row) => row[0] === target && row[1].includes(nonTarget))?.[2]
}
