import type { PickedTemplate } from '@/features/answers/api'
import type { PickedArticle } from '@/features/articles/api'
import type { PickedForm } from '@/features/forms/api'
import { linkTo } from '@/urls/links'
import type { PlanNodeTask, TaskType } from './api'

export const TASK_LABELS: Record<TaskType, string> = {
  PatientEducation: '患教',
  Scale: '症状量表',
  CommonScale: '量表',
  BackHospital: '回院提醒',
  Questionnaire: '问卷',
  Remind: '提醒',
  MedicalRecordReminder: '病历上传提醒',
  InHospital: '入院提醒',
}

/** What can be added to a node. "量表" offers both kinds of scale. */
export const TASK_MENU = [
  { val: 'PatientEducation', name: '患教' },
  { val: 'Scale', name: '量表' },
  { val: 'BackHospital', name: '回院提醒' },
  { val: 'Questionnaire', name: '问卷' },
  { val: 'Remind', name: '提醒' },
  { val: 'MedicalRecordReminder', name: '病历上传提醒' },
] as const

export type AddableType = (typeof TASK_MENU)[number]['val']

export const isFormTask = (type?: TaskType) =>
  type === 'Scale' || type === 'CommonScale' || type === 'Questionnaire'

/** Where the article or form of a task can be read. */
export function taskPreviewAddress({ taskType, targetId }: PlanNodeTask) {
  if (taskType === 'PatientEducation') return linkTo('pages/article/teaching-detail', { id: targetId })
  return isFormTask(taskType) ? linkTo('pages/management-plan/scale-detail', { id: targetId }) : undefined
}

export const backHospitalTask = (): PlanNodeTask => ({
  taskType: 'BackHospital',
  content: '请于近期回院找我复查，检查你目前的恢复情况',
})

/** Tasks for the articles that the node does not hold yet. */
export const articleTasks = (articles: PickedArticle[], held: PlanNodeTask[]): PlanNodeTask[] =>
  articles
    .filter(({ id }) => !held.some((task) => task.taskType === 'PatientEducation' && task.targetId === id))
    .map(({ id, title }) => ({ taskType: 'PatientEducation', content: title, targetId: id }))

export const formTask = ({ id, title }: PickedForm, taskType: TaskType): PlanNodeTask => ({
  taskType,
  content: title,
  targetId: id,
})

export const reminderTask = (template: PickedTemplate, taskType: TaskType): PlanNodeTask => ({
  taskType,
  content: template.title,
  contentType: template.type,
  extData: template.extData,
  isPlay: false,
  ...(template.voiceTitle && { title: template.voiceTitle }),
})
