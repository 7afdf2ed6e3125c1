import { expect, test } from 'vitest'
import type { RoomReply } from '../api'
import { barrierIn } from './reach'

const data = {
  id: 'room',
  teamId: 'here',
  team: { teamType: 'PatientManager', adminUserId: 'lead' },
} as const
const elsewhere = { currentBindTeam: true, bind: false, bindTeamId: 'there' }

test.each<[string, Omit<RoomReply, 'data'> & { data?: Partial<RoomReply['data']> }, string | undefined]>([
  ['in this team', { currentBindTeam: true, bind: true, bindTeamId: 'here' }, undefined],
  ['in another team', elsewhere, 'moved'],
  ['in no team', { currentBindTeam: false }, 'unbound'],
  ['dead since the move', { ...elsewhere, data: { patient: { id: 'p', isDeath: true } } }, undefined],
  ['in a temporary chat', { currentBindTeam: false, data: { temporaryExpireTime: 600 } }, undefined],
  ['in a clinic', { currentBindTeam: false, data: { team: undefined, teamType: 'Personal' } }, undefined],
])('a patient %s', (_, reply, barrier) => {
  expect(barrierIn({ ...reply, data: { ...data, ...reply.data } } as RoomReply)).toBe(barrier)
})
