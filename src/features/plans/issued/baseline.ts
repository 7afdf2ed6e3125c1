import dayjs from 'dayjs'
import { dayOf, formatDate } from '@/common/dates'
import type { ExecStatus, ManagementPlanPatient, PlanPatientNode } from '../api'
import { nodeDays } from '../plan'

const UNSENT: (ExecStatus | undefined)[] = ['WaitingDo', 'Pause', 'Expired']

/** What a baseline on that day makes of the tasks that have not gone out. */
export function effectOf(nodes: readonly PlanPatientNode[], day: string, today = formatDate(Date.now())) {
  const tasks = nodes.flatMap((node) => {
    const due = dayjs(day).add(nodeDays(node), 'day').format('YYYY-MM-DD')
    const unsent = node.managementPlanPatientTasks?.filter(({ execStatus }) => UNSENT.includes(execStatus))
    return (unsent ?? []).map(({ planExecTime }) => {
      const before = dayOf(planExecTime)
      // One that was put off has a day of its own.
      return { before, after: before === dayOf(node.planExecTime) ? due : before }
    })
  })
  const past = tasks.filter(({ after }) => after < today)
  return {
    ahead: tasks.length - past.length,
    past: past.length,
    /** Of those in the past, the ones that are still ahead now. */
    lost: past.filter(({ before }) => before >= today).length,
  }
}

/** What the doctor has to know before the day is set; undefined if nothing is lost by it. */
export function consequenceOf(
  { status, beginTime }: Pick<ManagementPlanPatient, 'status' | 'beginTime'>,
  { ahead, past, lost }: ReturnType<typeof effectOf>,
) {
  if (status === 'Finished') return ahead ? `将按计划发送${ahead}个任务` : '没有待发送的任务'
  if (!beginTime) return past && !ahead ? `全部${past}个任务均已过期，不会发送` : undefined
  return lost ? `${lost}个待执行的任务将过期，不会发送` : undefined
}

/** For whoever was asked nothing: a day of another year shows here. */
export function noticeOf(day: string, { past }: ReturnType<typeof effectOf>) {
  if (day > formatDate(Date.now())) return `更新成功，计划从${day}开始执行`
  return past ? `更新成功，${past}个任务的日期已过` : '更新成功'
}
