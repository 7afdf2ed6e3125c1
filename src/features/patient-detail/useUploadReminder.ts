import { reactive, ref } from 'vue'
import { create } from '@/common/server/create'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { isStillActive } from '@/features/patients/active'
import { alreadySentText, loadRemindOptions } from '@/features/records/reminders/remindOptions'
import { msg } from '@/runtime/toast'
import type { TabType } from './tabs'
import type { PatientView } from './view'

/**
 * The tabs whose reminder goes out at once, since there is nothing to choose, with the server's names of their modules.
 */
const SENT_AT_ONCE: Partial<Record<TabType, string>> = { Diagnose: 'Diagnose', Gene: 'BioMarker' }

/** Asks the patient to upload what a tab lacks. `choosing` is the model of `CaseRemindChoice`. */
export function useUploadReminder({ patientId, caseFile }: PatientView, toChat: () => unknown) {
  const screen = useScreen()
  const team = useTeam()
  const choosing = ref(false)

  /** Whether the patient may still be asked for these modules. */
  async function isDue(moduleList: string[], type: string) {
    if (!(await isStillActive(patientId, team.id))) return false
    const options = await loadRemindOptions(type, { patientId, teamId: team.id })
    if (!options) return false
    // A colleague may have sent the reminder meanwhile. The modules of `SENT_AT_ONCE` are not among the options: for
    // them, the first option tells.
    const sent = options.find(
      ({ name, isSendRemind }, at) =>
        isSendRemind && (moduleList.includes(name) || (at === 0 && moduleList.includes(type))),
    )
    msg(sent && alreadySentText(sent))
    return !sent
  }

  const send = useSubmit(
    async (moduleList: string[], type: string) => {
      if (!(await isDue(moduleList, type))) return
      const reply = await create(
        '/patientMedicalRemindRecord/addBatch',
        { patientId, teamId: team.id, moduleList },
        { what: '发送的上传提醒' },
      )
      if (!reply.success) return
      choosing.value = false
      if (caseFile) return screen.tellDone('提醒发送成功')
      if (await screen.ask({ title: '提醒已成功发送', cancelText: '留在本页', confirmText: '前往对话框' }))
        toChat()
    },
    (moduleList) => moduleList.join(),
  )

  const start = useSubmit(
    async (tab: TabType) => {
      if (!(await team.require('DataMissingRemind'))) return
      const module = SENT_AT_ONCE[tab]
      if (module) await send([module], module)
      else choosing.value = true
    },
    (tab) => tab,
  )

  return reactive({ choosing, start, send })
}
