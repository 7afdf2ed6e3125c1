import { reactive, toRef, watch } from 'vue'
import { bus } from '@/common/events'
import { create } from '@/common/server/create'
import { ignoreNetworkError, NetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { HAS_CHANGED } from '@/composables/unchanged'
import { recordOf, useForm } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useMergeIntoExisting } from '@/composables/useMergeIntoExisting'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import { loadAdverseEvents } from './adverseEvents'
import {
  AE_GROUPS,
  AE_LABELS,
  aeBody,
  aeFault,
  codeTexts,
  presetEvent,
  withBareDays,
  withoutHiddenCodes,
  type AeQuery,
} from './aeForm'
import type { AeRecord } from './api'

async function readEvent(id: string) {
  const reply = await request('/aeRecord/read', { id }, { showLoading: true, query: { id } })
  return reply.success && reply.data && withBareDays(reply.data)
}

const LOADING = { showLoading: true }

/** Where an adverse event may come from if only one can be recorded from there. A chat message may lead to several. */
const SEEN_TO_BY_ONE = ['EarlyWarning', 'SymptomFeedback']

type Source = Pick<AeRecord, 'type' | 'fromId'>

const isOfSource = (event: Source, { type = '', fromId }: Source) =>
  SEEN_TO_BY_ONE.includes(type) && event.type === type && event.fromId === fromId

/** Loads, edits and saves one adverse event. */
export function useAeEditor(query: AeQuery) {
  const { id, patientId, type = '', fromId, aeName, startDate } = query
  const team = useTeam()
  const screen = useScreen()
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

  /**
   * If a colleague has already recorded an adverse event from the same lab warning or symptom report, opens that one in
   * place of the empty form. Does nothing if the doctor has entered something: then the save asks about the two events.
   */
  async function showRecorded() {
    if (id || !patientId || !fromId || !SEEN_TO_BY_ONE.includes(type)) return
    const recorded = (await loadAdverseEvents(patientId))?.find((event) =>
      isOfSource(event, { type, fromId }),
    )
    if (!recorded || isEdited()) return
    msg(HAS_CHANGED)
    const address = { patientId, id: recorded.id, editType: 'view', teamId: team.id }
    await screen.replace(linkTo('pages/patient/add-ae', address))
  }

  const update = (body: AeRecord) => write('/aeRecord/update', body, LOADING)
  const words = { names: AE_LABELS, texts: codeTexts(() => (loader.data ? loader.data.constants : {})) }
  const unite = useMergeIntoExisting<AeRecord>(words, {
    mergeTogether: [...AE_GROUPS, ['startDate', 'endDate']],
  })

  /** The first day with which this form last sent a new event without an answer. The event may be stored with it. */
  let unansweredDay: string | undefined

  const add = (body: AeRecord) =>
    create(
      '/aeRecord/create',
      body,
      {
        rows: async () => (await loadAdverseEvents(patientId ?? ''))?.map(withBareDays),
        isSame: (row, other) =>
          isOfSource(row, other) ||
          (row.aeName === other.aeName && [other.startDate, unansweredDay].includes(row.startDate)),
        update: (made) => update({ ...body, id: made }),
        shared: {
          async join(row) {
            // When the new event is merged into a stored one, the stored one keeps its team and source. If it was entered
            // by hand, it gets the source of the new one.
            const { id, teamId } = row
            const { type, fromId } = row.fromId ? row : body
            const united = await unite(
              { ...body, id, teamId, type, fromId },
              async () => (await readEvent(id)) || undefined,
            )
            return !!united && (await update(united)).success
          },
          mayBeTwo: true,
          textOf: eventText,
        },
      },
      LOADING,
    ).catch((error: unknown) => {
      if (error instanceof NetworkError && !error.neverSent) unansweredDay = body.startDate
      throw error
    })

  /** The text by which a question names an adverse event: its name and grade, and who entered it. */
  function eventText({ aeName, ctcaeLevel, createUserName }: AeRecord) {
    const grade = words.texts.ctcaeLevel?.(ctcaeLevel ?? '')
    return [[aeName, grade].filter(Boolean).join(' '), createUserName].filter(Boolean).join('，')
  }

  const { save, load, isEdited } = useForm(
    form,
    async ({ event }) => {
      if (!event) return false
      const body = aeBody(event, team.id)
      const { success } = id ? await update(body) : await add(body)
      if (success) bus('addAE').emit({ type: id ? 'edit' : 'add' })
      return success
    },
    {
      done: id ? '修改成功' : '保存成功',
      delay: 1200,
      faultOf: ({ event }) => event && aeFault(event),
      prepare({ event }) {
        // Removes codes that the answer "否" hides, so that no question before the save mentions them.
        if (event) form.event = withoutHiddenCodes(event)
        return true
      },
      record: id ? recordOf(loader, ({ event }) => ({ event })) : undefined,
      ...words,
      mergeByPart: ['event'],
      mergeTogether: AE_GROUPS,
      draftKey: `ae-${id ?? [patientId, fromId, aeName, startDate].join('-')}`,
    },
  )
  if (!id)
    watch(
      () => loader.data,
      (found) => found && load({ event: found.event }),
    )

  void showRecorded().catch(ignoreNetworkError)

  return { loader, event: toRef(form, 'event'), save }
}
