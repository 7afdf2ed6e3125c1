import type { Call, Create, Write } from '@/common/server/endpoints'
import type { AssistantDoctorType, TeamRole, TeamUser, WelcomeConfig } from '@/common/team'
import type { TeamModel } from '../api'

/** The names of a team's two texts: its introduction (`specialty`) and its field of expertise (`intro`). */
export type TeamTextKind = 'specialty' | 'intro'

/** A length that one MDT reception may have: `value` in minutes, `hour` in hours. */
export interface ReceptionDuration {
  value: number | string
  text: string
  hour?: number | string
}

/** The assistant of a care group that is created in the middle of a transfer. */
export interface ReferralAssistant {
  extData: TeamUser['extData']
  role: TeamRole[]
  assistantDoctorType: AssistantDoctorType
  userId: string
  teamUserModelList: never[]
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/team/user/title/update': Write<{ id: string; title: string }>
    '/team/user/delete': Write<{ id: string }>
    '/team/transferAdd': Create<{ model: TeamModel; teamUser: ReferralAssistant }>
    '/team/update-specialty': Write<{ id: string; specialty?: string }>
    '/team/update-intro': Write<{ id: string; intro?: string }>
    '/team/welcome-config/get': Call<{ teamId: string }, { data?: { welcomeConfig?: WelcomeConfig } }>
    '/team/welcome-config/update': Write<{ teamId: string; welcomeConfig: WelcomeConfig }>
  }
}

declare module '@/common/server/metaData' {
  interface MetaData {
    /**
     * How the doctors of a consultation meet. With `isTencentMeeting` every order has a meeting link of its own;
     * otherwise `appLink` opens the meeting app.
     */
    MdtConfig: { isTencentMeeting?: boolean; appLink?: string; receptionTime?: ReceptionDuration[] }
  }
}
