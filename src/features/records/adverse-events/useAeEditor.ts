import { reactive, toRef } from 'vue'
import { globalEvents } from '@/common/events'
import { request } from '@/common/httpClient'
import { useForm } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import { onPageReturn } from '@/runtime/page'
import { AE_LABELS, aeBody, aeFault, presetEvent, withBareDays, type AeQuery } from './aeForm'
import type { AeRecord } from './api'

/** One adverse event from loading to saving. `constants` has loaded only once the event has too. */
export function useAeEditor(query: AeQuery) {
  const { id, patientId, fromId, aeName, startDate } = query
  const team = useTeam()
  const form = reactive({ event: undefined as AeRecord | undefined })

  async function read() {
    const query = { id: id ?? '' }
    const reply = await request('/aeRecord/read', query, { showLoading: true, query })
    return reply.success && reply.data && { event: withBareDays(reply.data) }
  }

  const { save, load } = useForm(
    form,
    async ({ event }) => {
      if (!event) return false
      const path = event.id ? '/aeRecord/update' : '/aeRecord/create'
      const { success } = await request(path, aeBody(event, team.id), { showLoading: true })
      if (success) globalEvents.emit('addAE', { type: event.id ? 'edit' : 'add' })
      return success
    },
    {
      done: () => (form.event?.id ? '修改成功' : '保存成功'),
      delay: 1200,
      faultOf: ({ event }) => event && aeFault(event),
      newest: id ? read : undefined,
      names: AE_LABELS,
      loose: ['event'],
      draftKey: `ae-${id ?? [patientId, fromId, aeName, startDate].join('-')}`,
    },
  )

  const constants = useLoader(async () => {
    if (!query.id && !query.patientId) return undefined
    const reply = await request('/aeRecord/getAeConstant', {})
    if (!reply.success || !reply.data) return undefined
    const { data } = reply
    const stored = id ? await read() : { event: form.event ?? presetEvent(query, data) }
    if (stored) load(stored)
    return form.event && data
  })

  onPageReturn(() => save.busy || constants.reload())
  return { constants, event: toRef(form, 'event'), save }
}
