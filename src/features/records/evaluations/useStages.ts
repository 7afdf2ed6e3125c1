import { computed, onScopeDispose, ref, watch } from 'vue'
import { request } from '@/common/httpClient'
import { rowsOf } from '@/common/lists'
import { useLoader } from '@/composables/useLoader'
import { onLastPatientPage } from '@/features/patients/openPatient'
import { usePatientDetailStore, type EvaluationStage } from '@/store/patientDetail'
import type { RecordHost } from '../host'
import { recordPath, useTabData } from '../loadRecords'

async function loadStages(host: RecordHost) {
  const { patientId, teamId } = host
  return rowsOf(await request(recordPath(host, 'evaluationStage'), { patientId, teamId }))
}

async function loadEvaluations(host: RecordHost, { startTime = '', endTime = '' }: EvaluationStage) {
  const { patientId, teamId } = host
  return rowsOf(await request(recordPath(host, 'evaluationList'), { teamId, patientId, startTime, endTime }))
}

/** A patient's stages and the evaluations of the chosen one. The choice outlives a reload, but not the tab. */
export function useStages(host: () => RecordHost) {
  const store = usePatientDetailStore()
  const stages = useTabData(host, loadStages)
  const chosenKey = ref<string>()
  const stage = computed((): EvaluationStage => {
    const all = stages.data || []
    return all.find(({ stage }) => stage === chosenKey.value) ?? all[0] ?? {}
  })
  const records = useLoader(() => loadEvaluations(host(), stage.value), { immediate: false })

  watch([() => stages.data, stage], ([list, chosen], [listBefore, chosenBefore]) => {
    // One stage's evaluations never stand under another's name, not even while those load.
    if (!listBefore || chosen.stage !== chosenBefore.stage) records.data = false
    store.setBaseLineItem(chosen)
    if (list) void records.reload()
  })
  onLastPatientPage(() => store.setBaseLineItem(stage.value))
  onScopeDispose(() => store.setBaseLineItem({}))

  return { stages, stage, records, choose: (chosen: EvaluationStage) => (chosenKey.value = chosen.stage) }
}
