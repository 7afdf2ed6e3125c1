import { write } from '@/common/server/write'

/** Accepts or refuses the invitation to a meeting. True once the server has the answer. */
export async function answerInvitation(id: string, type: 'Agree' | 'Refuse') {
  const what = `${type === 'Agree' ? '接受' : '拒绝'}会议邀请`
  return (await write('/discuss-meeting/operate', { id, type }, { what })).success
}
