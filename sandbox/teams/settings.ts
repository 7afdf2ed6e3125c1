import { refuse, serve } from '../serve'
import { createTeam } from './editing'
import { managedMember, managedTeam, ownTeam, removeMember, setAssistant } from './members'

export const teamSettings = serve(
  {
    '/team/user/title/update': ({ id, title }, context) => {
      managedMember(context, id).title = title
      return {}
    },

    '/team/user/delete': ({ id }, context) => {
      const member = managedMember(context, id)
      if (member.role.some((role) => role !== 'Doctor')) refuse(-400, '领衔医生和医助不可删除')
      removeMember(context.world, member)
      return {}
    },

    '/team/transferAdd': ({ model, teamUser }, context) => {
      const { id } = createTeam(context, model)
      setAssistant(context.world, id, {
        ...teamUser,
        assistantTitleType: teamUser.extData?.assistantTitleType,
      })
      return {}
    },

    '/team/update-specialty': ({ id, specialty }, context) => {
      managedTeam(context, id).specialty = specialty
      return {}
    },

    '/team/update-intro': ({ id, intro }, context) => {
      managedTeam(context, id).intro = intro
      return {}
    },

    '/team/welcome-config/get': ({ teamId }, context) => ({
      data: { welcomeConfig: ownTeam(context, teamId).welcomeConfigObj },
    }),

    '/team/welcome-config/update': ({ teamId, welcomeConfig }, context) => {
      managedTeam(context, teamId).welcomeConfigObj = welcomeConfig
      return {}
    },
  },
  {
    metaData: () => ({
      MdtConfig: {
        receptionTime: [30, 60, 90, 120].map((value) => ({ value, text: `${value}分钟`, hour: value / 60 })),
      },
    }),
  },
)
