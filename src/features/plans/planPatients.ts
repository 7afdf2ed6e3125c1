import type { Tone } from '@/components/tone'

export interface PatientState {
  id: string
  name: string
  /** The query field that finds the patients in this state. */
  field?: 'beginTime' | 'followUpStatus' | 'status'
  tone?: Tone
}

export const PATIENT_STATES: PatientState[] = [
  { id: '', name: '全部' },
  { id: 'noBeginTime', name: '未设置基线', field: 'beginTime' },
  { id: 'notStart', name: '未开始', field: 'beginTime' },
  { id: 'Level1', name: '访视中', field: 'followUpStatus', tone: 'success' },
  { id: 'Level2', name: '访视偏离', field: 'followUpStatus', tone: 'danger' },
  { id: 'Level3', name: '失访', field: 'followUpStatus', tone: 'warning' },
  { id: 'Paused', name: '已暂停', field: 'status', tone: 'warning' },
  { id: 'Finished', name: '已结束', field: 'status' },
  { id: 'Stopped', name: '已终止', field: 'status', tone: 'danger' },
]

/** The states of a plan that still runs. The page that removes patients offers only these. */
export const RUNNING_STATES = PATIENT_STATES.filter(({ field }) => field !== 'status')

export const stateQuery = (state?: PatientState) => ({
  beginTime: '',
  followUpStatus: '',
  ...(state?.field && { [state.field]: state.id }),
})
