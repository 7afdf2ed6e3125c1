import type { Call } from '@/common/endpoints'
import type { SupervisorChange } from '@/features/teams/supervisors'

interface Handling {
  imChatRoomId?: string
  imMessageIds: string[]
  handleType: 'NotProcessed'
  notProcessedReason: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    /** True while the picture may still be set aside. */
    '/im-message/isNotProcessed': Call<{ id: string }, { data?: boolean }>
    '/im-message/appendHandleType': Call<Handling>
    '/im/supervisorSetting/update': Call<SupervisorChange & { imChatroomId: string }>
  }
}

declare module '@/common/metaData' {
  interface MetaData {
    /** The reasons for setting a picture aside. */
    TaskNotProcessed: { value: string; name: string }[]
  }
}
