import type { FormRecord, FormRecordQuery, FormReply } from '@/features/forms/api'
import { aboutPatient, aeRecordIdOf, fitsAeCase } from './alerts'
import { beforeMessage, postMessage } from './chat/post'
import { isFavorite } from './favorites'
import { addTemplate } from './replyTemplates'
import { requireMember } from './rights'
import { sorted } from './rows'
import { FORMS } from './seed/formCatalogue'
import { formCopy, formRecordsIn } from './seed/forms'
import { PATIENT } from './seed/patients'
import { roomsIn } from './seed/rooms'
import { memberOf, TEAM } from './seed/teams'
import { control, requireRow, matches, paged, refuse, serve, type Context } from './serve'
import { careTeamIds, teamCounters } from './teams/teams'
import { newId, type World } from './world'

const view = (world: World, record: FormRecord): FormRecord => ({
  ...record,
  ...aboutPatient(world, record),
  aeRecordId: aeRecordIdOf(world, record.id),
})

const awaitsReply = ({ formType, status, reply, physicianProcStatus }: FormRecord) =>
  formType === 'Scale' && status === 'Completed' && !reply && physicianProcStatus === 'Pending'

const ofTeams = (world: World, teamIds: string[]) =>
  formRecordsIn(world).filter(({ teamId = '' }) => teamIds.includes(teamId))

function fits(query: FormRecordQuery, record: FormRecord) {
  const { patientId, formType, formTypes, filterInit, reply, status, physicianProcStatus = 'All' } = query
  const kinds = formType ? [formType] : formTypes
  return (
    (!patientId || record.patientId === patientId) &&
    (!kinds || kinds.some((kind) => kind === record.formType)) &&
    !(filterInit && record.status === 'Init') &&
    (typeof reply !== 'boolean' || reply === !!record.reply) &&
    (!status || record.status === status) &&
    (physicianProcStatus === 'All' || record.physicianProcStatus === physicianProcStatus) &&
    fitsAeCase(query.aeCase, record)
  )
}

/** Stores the doctor's reply to a form that the patient has filled in, and sends it to the patient's chat. */
function answer(body: FormReply, context: Context) {
  const { id, reply, msgType, msgExtData, imMessageId, title } = body
  const { world, user } = context
  const record = requireRow(formRecordsIn(world), id)
  const { teamId = '', patientId } = record
  requireMember(context, teamId)
  if (body.teamId !== teamId) refuse(-400, '该反馈不属于此团队')
  if (record.reply) refuse(-400, '该反馈已经回复')
  Object.assign(record, { reply, msgType, voiceTime: msgExtData?.voiceTime, physicianProcStatus: 'Pending' })
  if (body.saveToTemplate) {
    const extData = { voiceLength: msgExtData?.voiceTime }
    addTemplate(
      context,
      { templateType: 'Team', teamId, contentType: msgType, title, content: reply, extData },
      'Scale',
    )
  }
  const referMessage = { id: imMessageId, formRecordId: id, content: record.form?.indications?.join(' ') }
  postMessage(
    world,
    { teamId, patientId },
    {
      from: user.id,
      msgType,
      content: reply,
      messageScene: 'Reply',
      msgExtData: { ...msgExtData, referMessage },
    },
  )
  return {}
}

teamCounters.scaleCount = (teamIds, { world }) => ofTeams(world, teamIds).filter(awaitsReply).length

// A form that a doctor sends becomes a copy for the patient to fill in.
beforeMessage.push((message, world) => {
  const form = FORMS.find(({ id }) => id === message.msgExtData?.targetId)
  if (!form || message.formRecordId) return
  const { teamId, patientId } = requireRow(roomsIn(world), message.imChatRoomId)
  if (!patientId) return
  message.formRecordId = newId(world, 'form-record')
  formRecordsIn(world).push({ id: message.formRecordId, patientId, teamId, ...formCopy(form.id, Date.now()) })
})

export const forms = serve(
  {
    '/form/list': (body) =>
      paged(
        body,
        FORMS.filter(
          (form) => form.formType === body.query?.formType && matches(body.query?.title, form.title),
        ),
      ),
    '/form/get': ({ id, teamId }, context) => ({
      data: { ...requireRow(FORMS, id), isFavorite: isFavorite(context, { targetId: id, teamId }) },
    }),
    '/form/record/count': ({ teamId = '', ...query }, { world }) => ({
      count: ofTeams(world, [teamId]).filter((record) =>
        fits({ ...query, filterInit: true, physicianProcStatus: 'Pending' }, record),
      ).length,
    }),
    '/form/record/list': (body, context) => {
      const { world } = context
      const { query = {} } = body
      // Whether the list is for a patient's file, which shows the forms from every team.
      const isWholeFile = query.patientId && !query.teamId
      const records = isWholeFile
        ? formRecordsIn(world)
        : ofTeams(world, careTeamIds(context, query.teamId ?? ''))
      const rows = records.map((record) => view(world, record)).filter((record) => fits(query, record))
      const totalPatient = new Set(rows.map(({ patientId }) => patientId)).size
      const newestFirst = sorted(rows, { time: 'DESC' }, { time: (row) => row.createTimestamp })
      return paged(
        body,
        newestFirst.map((row) => ({ ...row, totalPatient })),
      )
    },
    '/form/record/get': ({ id }, { world, user }) => {
      const record = requireRow(formRecordsIn(world), id)
      return { data: view(world, record), haveTeamPermission: !!memberOf(world, record.teamId, user.id) }
    },
    '/form/record/reply-update': answer,
    '/form/record/batch-physician-proc': (
      { isUpdateAllPatient, formRecordIdList, physicianProcStatus },
      context,
    ) => {
      for (const record of ofTeams(context.world, careTeamIds(context)).filter(awaitsReply)) {
        if (isUpdateAllPatient || formRecordIdList.includes(record.id))
          record.physicianProcStatus = physicianProcStatus
      }
      return {}
    },
  },
  {
    title: '量表',
    controls: {
      reportSymptom: control(
        '患者填写症状量表',
        { patientId: PATIENT.lung as string, teamId: TEAM.main as string, formId: 'form-nausea', grade: 2 },
        ({ formId, grade, ...who }, world) => {
          const id = newId(world, 'form-record')
          formRecordsIn(world).push({
            id,
            ...who,
            ...formCopy(formId, Date.now(), [grade - 1, grade * 2, 1]),
          })
          return id
        },
        { formId: ['form-nausea', 'form-rash', 'form-diarrhoea'] },
      ),
    },
  },
)
