import { computed, ref, watch } from 'vue'
import { dayOf, formatDate } from '@/common/dates'
import { rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import type { RecordHost } from '../host'
import { recordPath, useTabData } from '../loadRecords'
import type { EvaluationStage } from './api'

export async function loadStages(host: Pick<RecordHost, 'patientId' | 'teamId' | 'mdt'>) {
  const { patientId, teamId } = host
  return rowsOf(await request(recordPath(host, 'evaluationStage'), { patientId, teamId }))
}

/**
 * The treatment stage that a patient is in: the one that began last. Its end does not tell, since only a progression
 * gives a stage an end.
 */
export function currentStage(stages: readonly EvaluationStage[], today = formatDate(Date.now())) {
  const startOf = ({ startTime }: EvaluationStage) => dayOf(startTime)
  const begun = stages.filter((stage) => startOf(stage) <= today)
  return begun.sort((a, b) => startOf(a).localeCompare(startOf(b))).at(-1) ?? stages[0] ?? {}
}

async function loadEvaluations(host: RecordHost, { startTime = '', endTime = '' }: EvaluationStage) {
  const { patientId, teamId } = host
  return rowsOf(await request(recordPath(host, 'evaluationList'), { teamId, patientId, startTime, endTime }))
}

/** A patient's stages and the evaluations of the chosen one. The choice outlives a reload, but not the tab. */
export function useStages(host: () => RecordHost) {
  const stages = useTabData(host, loadStages)
  const chosenKey = ref<string>()
  const stage = computed((): EvaluationStage => {
    const all = stages.data || []
    return all.find(({ stage }) => stage === chosenKey.value) ?? currentStage(all)
  })
  const records = useLoader(() => loadEvaluations(host(), stage.value), { immediate: false })

  watch([() => stages.data, stage], ([list, chosen], [listBefore, chosenBefore]) => {
    // Empties the list when the stage changes, so that one stage's evaluations never show under another stage's name.
    if (!listBefore || chosen.stage !== chosenBefore.stage) records.data = false
    if (list) void records.reload()
  })

  return { stages, stage, records, choose: (chosen: EvaluationStage) => (chosenKey.value = chosen.stage) }
}
