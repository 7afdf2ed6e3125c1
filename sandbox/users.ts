import { endSessions, sessionsIn } from './engine/sessions'
import { platformRolesIn, userOf } from './seed/users'
import { control, serve } from './serve'
import { withServiceFields } from './viewers'

export const users = serve(
  {
    '/user/current-get': (_, { world, user }) => ({
      data: withServiceFields(world, user),
      currentPlatformRole: platformRolesIn(world).get(user.id) ?? 'PatientManage',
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
