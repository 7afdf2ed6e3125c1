import { endSessions, sessionsIn } from './engine/sessions'
import { countOrders } from './orders/counts'
import { receptionStanding, withMdtStanding } from './reception'
import { platformRolesIn, userOf } from './seed/users'
import { control, serve, type Context } from './serve'
import { withServiceFields } from './viewers'

/** The user's reception settings, with the counts of their orders. */
function receptionOf(context: Context) {
  const counts = countOrders(context)
  const totalCount = counts.totalMdtTradeCount
  return {
    ...receptionStanding(context),
    ...context.user.userReception,
    ...counts,
    totalCount,
    totalTradeCount: totalCount + counts.totalInquiryTradeCount,
  }
}

export const users = serve(
  {
    '/user/current-get': (_, context) => ({
      data: {
        ...withMdtStanding(context, withServiceFields(context.world, context.user)),
        // A user without a role is a doctor.
        role: context.user.role === 'Doctor' ? undefined : context.user.role,
        userReception: receptionOf(context),
      },
      currentPlatformRole: platformRolesIn(context.world).get(context.user.id) ?? 'PatientManage',
    }),
    '/user/logout': ({ token }, { world }) => {
      sessionsIn(world).delete(token)
      return {}
    },
  },
  {
    title: '用户',
    controls: {
      endSignIn: control('让登录失效', { user: 'doctor' }, ({ user }, world) =>
        endSessions(world, userOf(world, user).id),
      ),
    },
  },
)
