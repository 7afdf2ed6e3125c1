import type { AeCodedField, AeRecord } from '@/features/records/adverse-events/api'
import { recordCounters } from './records'
import { requireCare } from './rights'
import { sorted } from './rows'
import { adverseEventsIn, AE_CONSTANTS, SYMPTOMS } from './seed/adverseEvents'
import { warningRecordsIn } from './seed/warnings'
import { requireRow, paged, serve } from './serve'
import { newId, type World } from './world'

/** An adverse event as the server sends it, with the texts of its codes. */
function view(event: AeRecord): AeRecord {
  const chosen = (field: AeCodedField) =>
    AE_CONSTANTS[`${field}EnumList`].find(({ value }) => value === event[field])
  return {
    ...event,
    ctcaeLevelInt: chosen('ctcaeLevel')?.code,
    saeCodeDesc: chosen('saeCode')?.name,
    drugRelateCodeDesc: chosen('drugRelateCode')?.name,
    aeOutcomeDesc: chosen('aeOutcome')?.name,
  }
}

const eventsOf = (world: World, patientId?: string) =>
  adverseEventsIn(world).filter((event) => event.patientId === patientId)

recordCounters.push((patientId, world) => ({ aeRecordCount: eventsOf(world, patientId).length }))

export const adverseEvents = serve(
  {
    '/aeRecord/page': (body, { world }) => {
      const events = eventsOf(world, body.query?.patientId)
      return paged(body, sorted(events, body.sort, { start_date: (event) => event.startDate }).map(view))
    },
    '/aeRecord/getAeConstant': () => ({ data: AE_CONSTANTS }),
    '/aeRecord/read': ({ id }, { world }) => ({ data: view(requireRow(adverseEventsIn(world), id)) }),
    '/aeRecord/create': (event, context) => {
      const { world, user } = context
      requireCare(context, event.teamId, event.patientId)
      const warning = warningRecordsIn(world).find(({ earlyWarningRecordList }) =>
        earlyWarningRecordList?.some(({ id }) => id === event.fromId),
      )
      adverseEventsIn(world).push({
        ...event,
        id: newId(world, 'ae'),
        createUserName: user.physician?.name,
        patientMedicalRecordId: warning?.patientMedicalRecordId,
      })
      return {}
    },
    '/aeRecord/update': (event, context) => {
      const stored = requireRow(adverseEventsIn(context.world), event.id)
      requireCare(context, event.teamId, stored.patientId)
      Object.assign(stored, event)
      return {}
    },
  },
  { metaData: () => ({ SymptomList: SYMPTOMS }) },
)
