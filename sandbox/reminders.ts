/*
 * Lets a doctor remind a patient to upload missing records, and tells the app what was asked for
 * already. A reminder's `name` is either a module code or a template name, and `describe` and
 * `optionOf` accept both. `sendReminders` stores a row and posts a chat message for each name; the
 * other calls only read those rows through `sentTo`.
 */
import type { PatientInTeam, RemindModuleOption } from '@/features/records/reminders/api'
import { postMessage } from './chat/post'
import { requirePatient, requireRight } from './rights'
import { daysAgo, timeText } from './seed/dates'
import { PATIENT } from './seed/patients'
import { TEAM } from './seed/teams'
import { physicianOf } from './seed/users'
import { paged, refuse, serve, type Context } from './serve'
import { table, type World } from './world'

/**
 * Modules without `templates` are offered under their own code when the app asks for template
 * names.
 */
const MODULES: Record<string, { desc: string; templates?: string[] }> = {
  Diagnose: { desc: '诊断' },
  Inspect: { desc: '检查', templates: ['血常规', '肝肾功能', '肿瘤标志物', 'CT检查'] },
  BioMarker: { desc: '基因检测' },
  Treatment: { desc: '治疗', templates: ['手术记录', '化疗记录', '放疗记录', '靶向治疗记录'] },
}

/** For so many days, the app is told that the patient was already reminded of a kind of record. */
const QUIET_DAYS = 3

interface Reminder extends PatientInTeam {
  /** What the patient is reminded to upload: the code of a module (`Treatment`) or the name of a template (`手术记录`). */
  name: string
  userId: string
  /**
   * Milliseconds, as from `Date.now()`, so that it can be compared with `daysAgo`.
   */
  sentAt: number
}

/** The reminders to upload records that doctors have sent, newest first. */
const remindersIn = table((): Reminder[] =>
  Object.entries({ Diagnose: 1, 肿瘤标志物: 20, CT检查: 62 }).map(([name, days]) => ({
    patientId: PATIENT.lung,
    teamId: TEAM.main,
    userId: 'doctor',
    name,
    sentAt: daysAgo(days, '10:20'),
  })),
)

/**
 * Without a `teamId`, the reminders of all teams count.
 */
const sentTo = (world: World, { patientId, teamId }: PatientInTeam) =>
  remindersIn(world).filter((row) => row.patientId === patientId && (!teamId || row.teamId === teamId))

/**
 * Names must be equal, so a reminder for a template doesn't mark its module. Of the first rows,
 * `Diagnose` from 1 day ago counts as reminded, but 肿瘤标志物 from 20 days ago doesn't.
 */
const optionOf = (world: World, patient: PatientInTeam, name: string): RemindModuleOption => ({
  name,
  nameDesc: MODULES[name]?.desc ?? name,
  isSendRemind: sentTo(world, patient).some((row) => row.name === name && row.sentAt > daysAgo(QUIET_DAYS)),
})

/**
 * `手术记录` gives the type 治疗 and itself as template name. `Treatment` gives 治疗 and no template name.
 * A name found nowhere becomes its own type.
 */
function describe(name: string) {
  const parent = Object.values(MODULES).find(({ templates }) => templates?.includes(name))
  return { generalTypeDesc: (parent ?? MODULES[name])?.desc ?? name, parseTemplateName: parent && name }
}

export function sendReminders(context: Context, { patientId, teamId = '' }: PatientInTeam, names: string[]) {
  const { world, user } = context
  requirePatient(world, teamId, patientId)
  requireRight(context, teamId, 'DataMissingRemind')
  // The last of three checks that come before the loop, so a refused call stores no reminder and
  // posts no message.
  if (!names.length) refuse(-400, '请选择要提醒的病历模块')
  for (const name of names) {
    // Added at the front to keep the newest first, as the list is sent without sorting. Of several
    // names in one call, the last one ends up on top.
    remindersIn(world).unshift({ patientId, teamId, name, userId: user.id, sentAt: Date.now() })
    const about = describe(name)
    postMessage(
      world,
      { teamId, patientId },
      {
        from: user.id,
        msgType: 'MedicalRecordUploadRemind',
        content: about.parseTemplateName ?? about.generalTypeDesc,
        msgExtData: { medicalRecordUploadRemind: about },
      },
    )
  }
}

export const reminders = serve({
  '/patientMedicalRemindRecord/getGeneralTypeList': (body, { world }) => ({
    list: Object.keys(MODULES).map((name) => optionOf(world, body, name)),
  }),

  '/patientMedicalRemindRecord/getParseTemplateNameList': (body, { world }) => ({
    list: (MODULES[body.generalType]?.templates ?? [body.generalType]).map((name) =>
      optionOf(world, body, name),
    ),
  }),

  '/patientMedicalRemindRecord/addBatch': (body, context) => {
    sendReminders(context, body, body.moduleList)
    return {}
  },

  '/patientMedicalRemindRecord/list': (body, { world }) =>
    paged(
      body,
      sentTo(world, body.query ?? {}).map(({ name, userId, sentAt }) => ({
        ...describe(name),
        createTime: timeText(sentAt),
        physicianName: physicianOf(world, userId)?.name,
      })),
    ),
})
