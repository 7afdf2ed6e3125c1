import { ref } from 'vue'
import { globalEvents } from '@/common/events'
import { request } from '@/common/httpClient'
import { useFinish } from '@/composables/useFinish'
import { useLeaveGuard } from '@/composables/useLeaveGuard'
import { useLoader } from '@/composables/useLoader'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { onPageReturn } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { aeBody, aeFault, presetEvent, withBareDays, type AeQuery } from './aeForm'
import type { AeRecord } from './api'

async function readEvent(id: string) {
  const reply = await request('/aeRecord/read', { id }, { showLoading: true, query: { id } })
  return reply.success && reply.data ? withBareDays(reply.data) : undefined
}

/** One adverse event from loading to saving. `constants` has loaded only once the event has too. */
export function useAeEditor(query: AeQuery) {
  const team = useTeam()
  const finish = useFinish()

  const event = ref<AeRecord>()
  let snapshot: string | undefined
  const isEdited = () => JSON.stringify(event.value) !== snapshot

  /** A return to the page brings fresh values only while there are no edits to lose. */
  function refresh(loaded: AeRecord | undefined) {
    if (!loaded || isEdited()) return
    event.value = loaded
    snapshot = JSON.stringify(loaded)
  }

  const constants = useLoader(async () => {
    if (!query.id && !query.patientId) return undefined
    const reply = await request('/aeRecord/getAeConstant', {})
    if (!reply.success || !reply.data) return undefined
    const { data } = reply
    if (!isEdited()) refresh(query.id ? await readEvent(query.id) : presetEvent(query, data))
    return event.value && data
  })

  const save = useSubmit(async () => {
    if (!event.value) return
    const fault = aeFault(event.value)
    if (fault) return msg(fault)
    const isNew = !event.value.id
    const body = aeBody(event.value, team.id)
    const { success } = await request(isNew ? '/aeRecord/create' : '/aeRecord/update', body, {
      showLoading: true,
    })
    if (!success) return
    snapshot = JSON.stringify(event.value)
    globalEvents.emit('addAE', { type: isNew ? 'add' : 'edit' })
    await finish(isNew ? '保存成功' : '修改成功', { delay: 1200 })
  })

  onPageReturn(() => save.busy || constants.reload())
  useLeaveGuard(isEdited, { save })
  return { constants, event, save }
}
