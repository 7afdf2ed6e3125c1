import { reactive, toRef } from 'vue'
import { globalEvents } from '@/common/events'
import { request } from '@/common/httpClient'
import { useForm } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import { showFault } from '@/runtime/fault'
import { onPageReturn } from '@/runtime/page'
import { aeBody, aeFault, presetEvent, withBareDays, type AeQuery } from './aeForm'
import type { AeRecord } from './api'

async function readEvent(id: string) {
  const reply = await request('/aeRecord/read', { id }, { showLoading: true, query: { id } })
  return reply.success && reply.data ? withBareDays(reply.data) : undefined
}

/** One adverse event from loading to saving. `constants` has loaded only once the event has too. */
export function useAeEditor(query: AeQuery) {
  const { id, patientId, fromId, aeName, startDate } = query
  const team = useTeam()
  const form = reactive({ event: undefined as AeRecord | undefined })

  const { save, load, isEdited } = useForm(
    form,
    async ({ event }) => {
      if (!event) return false
      const fault = aeFault(event)
      if (fault) return showFault(fault)
      const path = event.id ? '/aeRecord/update' : '/aeRecord/create'
      const { success } = await request(path, aeBody(event, team.id), { showLoading: true })
      if (success) globalEvents.emit('addAE', { type: event.id ? 'edit' : 'add' })
      return success
    },
    {
      done: () => (form.event?.id ? '修改成功' : '保存成功'),
      delay: 1200,
      draftKey: `ae-${id ?? [patientId, fromId, aeName, startDate].join('-')}`,
    },
  )

  const constants = useLoader(async () => {
    if (!query.id && !query.patientId) return undefined
    const reply = await request('/aeRecord/getAeConstant', {})
    if (!reply.success || !reply.data) return undefined
    const { data } = reply
    // A return to the page brings fresh values only while there are no edits to lose.
    const event = isEdited() ? undefined : query.id ? await readEvent(query.id) : presetEvent(query, data)
    if (event) load({ event })
    return form.event && data
  })

  onPageReturn(() => save.busy || constants.reload())
  return { constants, event: toRef(form, 'event'), save }
}
