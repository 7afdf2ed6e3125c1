import { formRecordsIn } from './seed/forms'
import { paged, serve } from './serve'

export const forms = serve({
  '/form/record/count': ({ patientId, teamId, formType, reply }, { world }) => ({
    count: formRecordsIn(world)
      .filter((record) => record.patientId === patientId && record.teamId === teamId)
      .filter(
        (record) => record.formType === formType && record.status !== 'Init' && !!record.reply === reply,
      ).length,
  }),
  '/form/record/list': (body, { world }) => {
    const { patientId, formType, formTypes, filterInit } = body.query ?? {}
    const kinds = formType ? [formType] : formTypes
    const records = formRecordsIn(world).filter(
      (record) =>
        (!patientId || record.patientId === patientId) &&
        (!kinds || kinds.some((kind) => kind === record.formType)) &&
        !(filterInit && record.status === 'Init'),
    )
    return paged(body, records)
  },
})
