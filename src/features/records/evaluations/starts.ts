import { request } from '@/common/server/httpClient'
import { hasChildren, readTree } from '../tree'
import type { EvaluationRecord, EvaluationStage } from './api'
import type { EvaluationStart } from './form'
import { isShortForm } from './nodes'

// What an evaluation form starts from; undefined when there is no tree to fill.

/** Loads an evaluation for editing, with its stage. If the server refuses, the caller tells the doctor. */
export async function loadForEditing(
  id: string,
  stageOf: (record: EvaluationRecord) => EvaluationStage | undefined | Promise<EvaluationStage | undefined>,
): Promise<EvaluationStart | undefined> {
  const reply = await request('/patient/medical-record/get', { id }, { showError: 'network' })
  const edited = reply.success ? reply.data : undefined
  const [root] = edited ? readTree(edited) : []
  const stage = edited && root && (await stageOf(edited))
  return stage && { patientId: edited.patientId ?? '', stage, root, edited }
}

/** Finds the form for a new evaluation: that of the baseline, or else the server's template. */
export async function loadForAdding(
  patientId: string,
  stage: EvaluationStage,
): Promise<EvaluationStart | undefined> {
  const [baseline] = stage.baseline ? readTree(stage.baseline) : []
  // The oldest form has no sections to answer.
  if (baseline && hasChildren(baseline) && !isShortForm(baseline)) return { patientId, stage, root: baseline }
  const reply = await request('/parseTemplate/get', { code: 'LXPJ' }, { showLoading: true })
  if (!reply.success) return undefined
  const template = reply.data
  const [root] = readTree({ parseResult: `[${template?.parseDataSetting ?? ''}]` })
  return root && { patientId, stage, root, template }
}
