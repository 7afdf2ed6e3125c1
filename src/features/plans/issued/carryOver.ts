import { dayOf } from '@/common/dates'
import { nameAmong } from '@/features/patients/namesOf'
import type { ManagementPlanPatient, PlanPatientTask } from '../api'
import { goesOn } from '../issue'
import type { PlanDraft } from '../plan'
import { lostBy, expectedNodes } from './baseline'

interface PatientTask extends Pick<ManagementPlanPatient, 'patient'> {
  task: PlanPatientTask
}

export const isReturn = ({ execType }: PlanPatientTask) => execType === 'BackHospital'

/** "杜远志（2026-12-29）、石决明（2026-12-30）" */
export function returnsText(rows: readonly PatientTask[]) {
  const patients = rows.map(({ patient }) => patient)
  return rows
    .map(({ patient, task }) => `${nameAmong(patient, patients)}（${dayOf(task.planExecTime)}）`)
    .join('、')
}

function teamLossText(runs: readonly ManagementPlanPatient[], before: PlanDraft, edited: PlanDraft) {
  const losses = runs
    .filter((run) => goesOn(run) && !run.patient?.isDeath)
    .flatMap(({ patientId, patient, beginTime }) =>
      lostBy(edited.planNodes, expectedNodes(before.planNodes, beginTime)).map((task) => ({
        patientId,
        patient,
        task,
      })),
    )
  if (!losses.length) return ''
  const returns = losses.filter(({ task }) => isReturn(task))
  const count = new Set(losses.map(({ patientId }) => patientId)).size
  const named = returns.length ? `其中回院提醒：${returnsText(returns)}` : ''
  return `若同步，${count}名患者的任务将过期，不会发送。${named}`
}

/** Asks whether the patients who have a team's plan get its change too, and says what that takes from them. */
export function carryOverQuestion(
  runs: readonly ManagementPlanPatient[],
  before: PlanDraft,
  edited: PlanDraft,
) {
  const count = new Set(runs.map(({ patientId }) => patientId)).size
  const question = `是否将此修改同步至已关联此模板的${count ? `${count}名` : ''}患者？若同步，患者的自定义管理计划，将被覆盖`
  const isRebased = edited.isSynSystime && !before.isSynSystime
  const effect = isRebased ? '患者的基线时间也将更新为最新的系统时间。' : teamLossText(runs, before, edited)
  return effect ? `${question}。\n${effect}` : question
}
