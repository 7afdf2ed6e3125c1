import { onScopeDispose } from 'vue'
import { parseJson } from '@/common/json'
import { useReply } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useToastAndLeave } from '@/composables/useToastAndLeave'
import { useQuery } from '@/urls/useQuery'
import { forgetPickedPatients, toPatientsTab } from '../groups-and-tags/pickedPatients'
import { usePatientInBar } from '../pagePatient'

export function stringsInJson(json?: string): string[] {
  const value = parseJson(json)
  return Array.isArray(value) ? value.map(String) : []
}

/** What the older pages for choosing patients' groups and those for choosing their tags have in common. */
export function useOlderChooser(noun: '分组' | '标签') {
  const { teamPatientIds, type, from = 'list', back } = useQuery('pages/patient/manage/group/updateGroup')
  const ids = stringsInJson(teamPatientIds)
  const onlyId = ids.length === 1 && ids[0]
  const member = useReply('/team/patient/get', () => onlyId && { id: onlyId }, { showError: false })
  usePatientInBar(() => (onlyId ? member.data && member.data.patient : undefined))

  const finish = useToastAndLeave()
  const screen = useScreen()
  onScopeDispose(forgetPickedPatients)

  const isBatch = from !== 'detail'
  const verb = type === 'remove' ? '移出' : '加入'

  return {
    title: (isBatch ? verb : '选择') + noun,
    type,
    teamPatientIds: ids,
    /**
     * Whether the chosen groups or tags are added to the patients, or removed from them. Otherwise they replace all
     * that one patient has.
     */
    isBatch,
    canManage: type !== 'remove',
    leave: () =>
      finish('操作成功', { delay: 500, leave: back === undefined ? () => toPatientsTab(screen) : undefined }),
  }
}
