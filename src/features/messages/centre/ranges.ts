import type { ImListRangeConfig } from '@/common/server/metaData'
import type { RoomListQuery } from '../api'

/** The two filters of the message tab. The value of an option is its index. */
export const RANGE_TABS = [
  { field: 'imRange', name: '消息状态', options: ['全部', '未读', '患者消息未读'] },
  { field: 'patientRange', name: '患者范围', options: ['全部', '我主管的'] },
] as const

const STATUS_FIELDS = [{}, { unRead: true }, { unRead: true, patientMsgUnRead: true }, { unRead: false }]

export const rangeQuery = ({ imRange, patientRange }: ImListRangeConfig): RoomListQuery => ({
  allTeam: patientRange === 0,
  ...STATUS_FIELDS[imRange],
})
