import { twoDigits } from '@/common/dates'
import type { NetworkQuality } from '@/platform/meeting/engine'

export function meetingTitle(topic = '') {
  const characters = [...topic]
  return characters.length > 13 ? `${characters.slice(0, 12).join('')}...` : topic || '会议'
}

export function shortName({ userName, isSelf }: { userName?: string; isSelf?: boolean }, limit = 4) {
  const name = userName || '用户'
  return [...name].slice(0, /^[a-z\d]+$/i.test(name) ? 8 : limit).join('') + (isSelf ? '(我)' : '')
}

export const clockText = (seconds: number) =>
  [Math.floor(seconds / 60), seconds % 60].map(twoDigits).join(':')

export const membersButtonText = (inMeeting: number, virtualNum = 0) =>
  `管理成员(${inMeeting > 0 ? inMeeting + Number(virtualNum) : 0})`

export const countedTab = (name: string, count: number) => ({ name: count ? `${name}(${count})` : name })

export interface NetworkState {
  text: string
  picture: 'full' | 'middle' | 'point' | 'error'
}

const FULL = { text: '网络连接正常', picture: 'full' } as const
const LOST = { text: '网络已断开，正在重连', picture: 'error' } as const

export const NETWORK_STATES = {
  excellent: FULL,
  good: FULL,
  poor: { text: '网络连接正常', picture: 'middle' },
  bad: { text: '网络状况不佳', picture: 'point' },
  veryBad: LOST,
  down: LOST,
} satisfies Record<Exclude<NetworkQuality, 'undetermined'>, NetworkState>
