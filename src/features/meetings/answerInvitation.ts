import { write } from '@/common/server/write'

/** Accepts or refuses the invitation to a meeting. True once the server has the answer. */
export const answerInvitation = async (id: string, type: 'Agree' | 'Refuse') =>
  (await write('/discuss-meeting/operate', { id, type })).success
