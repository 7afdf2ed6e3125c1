import { teamPatientsIn } from './seed/patients'
import { serve } from './serve'

export const recruitment = serve({
  // Each patient who has bound to the doctor lights one lamp.
  '/activityInvitation/getCount': (_, { world, user }) => {
    const bound = teamPatientsIn(world).filter((row) => row.bindUserId === user.id && row.status === 'Bind')
    const count = new Set(bound.map((row) => row.patientId)).size
    return { data: { count, showIcon: count > 0 } }
  },
})
