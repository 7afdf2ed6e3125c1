/*
 * Keeps a patient's medical records and the raw uploads that they are entered from, and answers
 * the calls that list, count, add, change and delete them. Reads filter the rows of the `World`
 * and send views, never the stored rows with their `medicalRawId`. Writes to a record first pass
 * `requireWriting` and `requireCare`, then change the stored rows. An added or updated record is
 * then handed to the callbacks in `afterRecordSaved`, and a new upload to those in `afterUpload`.
 * Counts start from the rows here and are then extended by `recordCounters`.
 */
import type { Permission } from '@/common/permissions'
import type { PageQuery } from '@/common/server/endpoints'
import type {
  MedicalRawRecord,
  RecordCounts,
  RecordKind,
  RecordModel,
  RecordQuery,
} from '@/features/records/api'
import { requireCare, requireRight } from './rights'
import { sorted } from './rows'
import { dateText, timeText } from './seed/dates'
import { formRecordsIn } from './seed/forms'
import { patientsIn } from './seed/patients'
import { feedbackIn, MEDICAL_HISTORIES, recordsIn, templatesIn, uploadsIn } from './seed/records'
import type { StoredRecord } from './seed/records/record'
import { teamsIn } from './seed/teams'
import { requireRow, paged, refuse, serve, type Context } from './serve'
import { newId, removeRows, type World } from './world'

/**
 * Functions that count what other modules keep in a patient's file, such as adverse events. Each module pushes its own.
 */
export const recordCounters: ((patientId: string, world: World) => RecordCounts)[] = []

/** Callbacks for each medical record that is added or updated. Modules push their own. */
export const afterRecordSaved: ((record: StoredRecord, world: World) => void)[] = []

/** Callbacks for each new raw record, which is a page that waits to be entered. Modules push their own. */
export const afterUpload: ((upload: MedicalRawRecord, world: World) => void)[] = []

/**
 * `satisfies` makes a new `RecordKind` without a name fail to compile. `recordView` relies on
 * that, as it looks up the name with no fallback.
 */
export const KIND_NAMES = {
  Diagnose: '诊断',
  Inspect: '检查',
  BioMarker: '基因检测',
  Treatment: '治疗',
  Evaluation: '疗效评价',
  Scale: '量表',
  PatientReport: '患者报告',
  Ae: 'AE记录',
  DeathCertificate: '生存状态',
} satisfies Record<RecordKind, string>

/** A medical record as the server sends it. */
export const recordView = ({ medicalRawId: _upload, ...record }: StoredRecord) => ({
  ...record,
  patientMedicalTypeDesc: KIND_NAMES[record.patientMedicalType],
})

/**
 * The array is new, but its records are the stored ones, so a change to one of them changes the
 * world.
 */
export const recordsOfKind = (world: World, patientId: string, kind: RecordKind) =>
  recordsIn(world).filter((record) => record.patientId === patientId && record.patientMedicalType === kind)

/**
 * Without a `source`, uploads from every source pass. Without a `patientId`, only uploads that
 * name no patient either would match.
 */
const uploadsOf = (world: World, patientId?: string, source?: MedicalRawRecord['medicalSource']) =>
  uploadsIn(world).filter(
    (upload) => upload.patientId === patientId && (!source || upload.medicalSource === source),
  )

/**
 * Shared by three routes. When `medicalRawIds` is given, it takes the place of the filter by
 * patient; the filter by kind applies in both cases.
 */
function listRecords(body: PageQuery<RecordQuery>, { world }: { world: World }) {
  const { patientId, patientMedicalType, patientMedicalTypeList, medicalRawIds } = body.query ?? {}
  // A single kind wins over the list of kinds. With neither, `kinds` is undefined and every kind
  // passes, whereas an empty list lets no record through.
  const kinds = patientMedicalType ? [patientMedicalType] : patientMedicalTypeList
  const records = recordsIn(world).filter(
    (record) =>
      (medicalRawIds ? medicalRawIds.includes(record.medicalRawId ?? '') : record.patientId === patientId) &&
      (kinds?.includes(record.patientMedicalType) ?? true),
  )
  // Sorting comes before paging, so that pages are cut from the whole order. Only these two fields
  // have a key: any other field in `body.sort` compares as equal and leaves the order as it was.
  const ordered = sorted(records, body.sort, {
    diagnosisTime: (record) => record.diagnosisTime,
    createTime: (record) => record.createTime,
  })
  return paged(body, ordered.map(recordView))
}

/**
 * Also called for the meeting route, with the same result. An unknown or missing `teamId` is no
 * error and counts as a team that isn't of type `DataManage`.
 */
export function countRecords({ patientId, teamId }: { patientId: string; teamId?: string }, world: World) {
  const count = (kind: RecordKind) => recordsOfKind(world, patientId, kind).length
  // Forms still in `Init` are left out here, so they reach neither of the two counts below.
  const forms = formRecordsIn(world).filter((form) => form.patientId === patientId && form.status !== 'Init')
  // Forms of type `Scale` feed `patientReportCount`, and the remaining forms feed `scaleCount`.
  const reports = forms.filter((form) => form.formType === 'Scale').length
  const uploads = uploadsOf(world, patientId).length
  const forDataManagers = teamsIn(world).find((team) => team.id === teamId)?.teamType === 'DataManage'
  // With 5 forms past `Init`, 2 of them of type `Scale`, and 7 uploads, `patientReportCount` is 2
  // and `scaleCount` is 3. For a `DataManage` team `scaleCount` is 7 instead, the number of
  // uploads.
  const counts: RecordCounts = {
    diagnoseCount: count('Diagnose'),
    inspectCount: count('Inspect'),
    bioMarkerCount: count('BioMarker'),
    treatmentCount: count('Treatment'),
    evaluationCount: count('Evaluation'),
    deathCertificateCount: count('DeathCertificate'),
    patientReportCount: reports,
    scaleCount: forDataManagers ? uploads : forms.length - reports,
  }
  // Counts are merged by name and not added up: a counter that returns a name already present
  // replaces its number, and the last counter wins.
  return recordCounters.reduce((all, counter) => ({ ...all, ...counter(patientId, world) }), counts)
}

/**
 * The fields of a record as they are stored. `diagnosisTimeObj` becomes a day, all others stay as the app sent them.
 */
const saved = ({ diagnosisTimeObj, ...model }: RecordModel) => ({
  ...model,
  diagnosisTime: diagnosisTimeObj.slice(0, 10) || undefined,
})

/** The permissions to add and to change a record of this kind. Data managers have one permission for all of them. */
const WRITING: Partial<Record<RecordKind, { add: Permission; change: Permission }>> = {
  Evaluation: { add: 'AddEvaluation', change: 'UpdateEvaluation' },
  DeathCertificate: { add: 'AddLivingState', change: 'AddLivingState' },
}

function requireWriting(
  context: Context,
  teamId: string | undefined,
  kind: RecordKind | undefined,
  act: 'add' | 'change',
) {
  // Stays undefined for a kind without an entry in `WRITING`, such as `Diagnose`. No permission is
  // then asked for here, and `requireCare` is the check that remains.
  const right = kind && WRITING[kind]?.[act]
  const isForManagers = teamsIn(context.world).some(
    (team) => team.id === teamId && team.teamType === 'DataManage',
  )
  if (right) requireRight(context, teamId, isForManagers ? 'AddPatient' : right)
}

export const records = serve({
  '/patient/medical-record/list': listRecords,
  '/patient/medical-record/mdt/list': listRecords,
  '/patient/medical-record/listForMeeting': listRecords,
  '/patient/medical-record/count': (body, { world }) => ({ data: countRecords(body, world) }),
  '/patient/medical-record/countForMeeting': (body, { world }) => ({ data: countRecords(body, world) }),
  '/patient/medical-record/getTodayMedical': ({ query }, { world }) => {
    const uploads = uploadsOf(world, query.patientId, 'UserAdd')
    // A record belongs to an upload when its `medicalRawId` is the upload's id. Records without a
    // matching upload drop out.
    const own = recordsIn(world).filter(({ medicalRawId }) => uploads.some(({ id }) => id === medicalRawId))
    const todays = own.filter(({ createTime }) => createTime?.startsWith(dateText()))
    // `version` is the number of all records from these uploads, not just today's. With 5 such
    // records, 2 of them from today, the answer has two rows, each with version 5.
    return { data: todays.map(({ id }) => ({ id, version: own.length })) }
  },
  '/patient/medical-record/get': ({ id }, { world }) => ({
    data: recordView(requireRow(recordsIn(world), id)),
  }),

  '/patient/medical-record/add': ({ model }, context) => {
    const { world } = context
    // Both checks run before the record is stored. In the record below, the model is spread first,
    // so the new id, the creation time and the other fields set here win over what the app sent.
    requireWriting(context, model.teamId, model.patientMedicalType, 'add')
    requireCare(context, model.teamId, model.patientId)
    const record = {
      ...saved(model),
      id: newId(world, 'record'),
      patientId: requireRow(patientsIn(world), model.patientId).id,
      patientMedicalType: model.patientMedicalType ?? refuse(-400, '病历类型不能为空'),
      createTime: timeText(),
      createUserName: context.user.physician?.name,
      isExportForMeeting: true,
    }
    // The record is stored before the callbacks run, so they find it in `recordsIn`. They get the
    // stored object itself.
    recordsIn(world).push(record)
    afterRecordSaved.forEach((follow) => follow(record, world))
    return {}
  },
  '/patient/medical-record/update': ({ model }, context) => {
    const { world } = context
    const record = requireRow(recordsIn(world), model.id)
    // The kind and the patient come from the stored record, not from the model, so the checks
    // apply to what is really being changed.
    requireWriting(context, model.teamId, record.patientMedicalType, 'change')
    requireCare(context, model.teamId, record.patientId)
    // Changes the row in place. Fields missing from the model keep their value, except
    // `diagnosisTime`, which `saved` sets each time and which is therefore cleared when no day was
    // sent.
    Object.assign(record, saved(model))
    afterRecordSaved.forEach((follow) => follow(record, world))
    return {}
  },
  '/patient/medical-record/delete': ({ id, teamId }, context) => {
    const { world } = context
    const record = requireRow(recordsIn(world), id)
    // Deleting asks for the `change` permission, as `WRITING` has no separate one. The callbacks
    // in `afterRecordSaved` don't run for a deletion.
    requireWriting(context, teamId, record.patientMedicalType, 'change')
    requireCare(context, teamId, record.patientId)
    removeRows(recordsIn(world), (other) => other === record)
    return {}
  },

  '/patient/medical-raw/list': (body, { world }) => {
    const { patientId, medicalSource } = body.query ?? {}
    const uploads = uploadsOf(world, patientId, medicalSource)
    const sort = body.sort ?? { createTime: 'DESC' }
    return paged(body, sorted(uploads, sort, { createTime: (upload) => upload.createTime }))
  },
  '/patient/medical-raw/add': ({ model }, context) => {
    const { world } = context
    if (model.medicalSource === 'ImExtract') requireRight(context, model.teamId, 'IntoTask')
    requireRow(patientsIn(world), model.patientId)
    if (!model.attachment?.length) refuse(-400, '请上传病历')
    // The id and time come after the spread, so they replace any that the model carries.
    const upload = { ...model, id: newId(world, 'upload'), createTime: timeText() }
    uploadsIn(world).push(upload)
    for (const listener of afterUpload) listener(upload, world)
    return {}
  },

  '/patient/get-medical-record': ({ id }) => ({ data: MEDICAL_HISTORIES[id] }),
  '/parseTemplate/get': ({ code }, { world }) => ({
    data: templatesIn(world)[code] ?? refuse(-404, '模板不存在'),
  }),
  '/questionFeedback/create': (feedback, { world }) => {
    feedbackIn(world).push(feedback)
    return {}
  },
})
