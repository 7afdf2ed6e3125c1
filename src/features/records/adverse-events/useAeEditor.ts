import { reactive, toRef, watch } from 'vue'
import { globalEvents } from '@/common/events'
import { request } from '@/common/httpClient'
import { recordOf } from '@/composables/useEdits'
import { useForm } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import { AE_LABELS, aeBody, aeFault, presetEvent, withBareDays, type AeQuery } from './aeForm'
import type { AeRecord } from './api'

async function readEvent(id: string) {
  const reply = await request('/aeRecord/read', { id }, { showLoading: true, query: { id } })
  return reply.success && reply.data && withBareDays(reply.data)
}

/** One adverse event from loading to saving. */
export function useAeEditor(query: AeQuery) {
  const { id, patientId, fromId, aeName, startDate } = query
  const team = useTeam()
  const form = reactive({ event: undefined as AeRecord | undefined })

  const loader = useLoader(async () => {
    if (!id && !patientId) return undefined
    const [catalogue, stored] = await Promise.all([
      request('/aeRecord/getAeConstant', {}),
      id ? readEvent(id) : undefined,
    ])
    if (!catalogue.success || !catalogue.data) return undefined
    const event = id ? stored : presetEvent(query, catalogue.data)
    return event ? { constants: catalogue.data, event } : undefined
  })

  const { save, load } = useForm(
    form,
    async ({ event }) => {
      if (!event) return false
      const path = id ? '/aeRecord/update' : '/aeRecord/create'
      const { success } = await request(path, aeBody(event, team.id), { showLoading: true })
      if (success) globalEvents.emit('addAE', { type: id ? 'edit' : 'add' })
      return success
    },
    {
      done: id ? '修改成功' : '保存成功',
      delay: 1200,
      faultOf: ({ event }) => event && aeFault(event),
      record: id ? recordOf(loader, ({ event }) => ({ event })) : undefined,
      names: AE_LABELS,
      loose: ['event'],
      draftKey: `ae-${id ?? [patientId, fromId, aeName, startDate].join('-')}`,
    },
  )
  if (!id)
    watch(
      () => loader.data,
      (found) => found && load({ event: found.event }),
    )

  return { loader, event: toRef(form, 'event'), save }
}
