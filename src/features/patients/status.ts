import type { FilingStatus, TeamPatientStatus } from './api'

/** The states of all patients whom the team manages or has once managed. */
export const ALL_STATUSES = ['Bind', 'Transfer', 'UnBind']

/** How far a patient's records are entered: the tag's colour, and the explanation that a tap on the tag shows. */
export const FILING_STATES: Record<FilingStatus, { color: string; explanation: string }> = {
  建档中: { color: '#71c9dd', explanation: '诊断、治疗、检查三个模块任一模块缺数据' },
  未建档: { color: '#fcb10f', explanation: '处理流中' },
  未上传: { color: '#aaaaaa', explanation: '没上传图片' },
  已建档: { color: '#59c18c', explanation: '诊断、治疗、检查都有数据' },
}

/** The colour of tags and ribbons of a patient who has died. */
export const DEAD_COLOR = '#707070'

interface Ribbon {
  text: string
  color: string
  explanation: string
}

/** The corner ribbons of patients who have left the team. */
export const RIBBONS: Partial<Record<TeamPatientStatus, Ribbon>> = {
  Transfer: {
    text: '已转移',
    color: '#71c9dd',
    explanation: '已将患者从当前团队转移至其他团队',
  },
  UnBind: { text: '已解绑', color: '#fa8c16', explanation: '患者已绑定其他医生' },
}
