import { request } from '@/common/server/httpClient'
import { hasChildren, readTree } from '../tree'
import type { EvaluationRecord, EvaluationStage } from './api'
import type { EvaluationStart } from './form'
import { isShortForm } from './nodes'

// Functions that load what the form for an evaluation is made from. They give undefined if there is no tree to fill.

/** Loads an evaluation for editing, with its stage. */
export async function loadForEditing(
  id: string,
  stageOf: (record: EvaluationRecord) => EvaluationStage | undefined | Promise<EvaluationStage | undefined>,
): Promise<EvaluationStart | undefined> {
  const reply = await request('/patient/medical-record/get', { id })
  const edited = reply.success ? reply.data : undefined
  const [root] = edited ? readTree(edited) : []
  const stage = edited && root && (await stageOf(edited))
  return stage && { patientId: edited.patientId ?? '', stage, root, edited }
}

/** Loads the tree for a new evaluation: that of the baseline, or else the server's template. */
export async function loadForAdding(
  patientId: string,
  stage: EvaluationStage,
): Promise<EvaluationStart | undefined> {
  const [baseline] = stage.baseline ? readTree(stage.baseline) : []
  // A baseline in the oldest layout has no sections to answer, so the template takes its place.
  if (baseline && hasChildren(baseline) && !isShortForm(baseline)) return { patientId, stage, root: baseline }
  const reply = await request('/parseTemplate/get', { code: 'LXPJ' }, { showLoading: true })
  if (!reply.success) return undefined
  const template = reply.data
  const [root] = readTree({ parseResult: `[${template?.parseDataSetting ?? ''}]` })
  return root && { patientId, stage, root, template }
}
