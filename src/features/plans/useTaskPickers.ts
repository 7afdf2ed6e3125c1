import { storage } from '@/common/storage'
import { usePickerPage } from '@/composables/usePickerPage'
import { onPageShow } from '@/runtime/page'
import { linkTo } from '@/urls/links'
import type { PlanNode, PlanNodeTask } from './api'
import { articleTasks, backHospitalTask, formTask, reminderTask, type AddableType } from './tasks'

const formList = (targetType: string) =>
  linkTo('pages/management-plan/scale-list', { targetType, pageType: 'select' })

/** Gives a function that opens the picker for a type of task, and adds what is picked to a node. */
export function useTaskPickers(append: (node: PlanNode, tasks: PlanNodeTask[]) => void) {
  let asked: { node: PlanNode; type: AddableType }
  const add = (tasks: PlanNodeTask[]) => append(asked.node, tasks)

  const pickArticles = usePickerPage('patientEducation_mass', (articles) =>
    add(articleTasks(articles, asked.node.planNodeTaskList ?? [])),
  )
  const pickScales = usePickerPage('scale_mass', (forms) =>
    add(forms.map((form) => formTask(form, form.formType ?? 'Scale'))),
  )
  const pickQuestionnaires = usePickerPage('questionnaire_mass', (forms) =>
    add(forms.map((form) => formTask(form, 'Questionnaire'))),
  )
  const pickTemplate = usePickerPage('remind', (template) => add([reminderTask(template, asked.type)]))
  // Removes stored ticks of articles and forms that the doctor did not confirm. Otherwise the next picker would open
  // with these ticks.
  onPageShow(() => storage.remove('patientEducation', 'scale', 'questionnaire'))

  const sources: Record<AddableType, () => unknown> = {
    PatientEducation: () => pickArticles(linkTo('pages/article/teaching-list', { pageType: 'select' })),
    Scale: () => pickScales(formList('Scale')),
    BackHospital: () => add([backHospitalTask()]),
    Questionnaire: () => pickQuestionnaires(formList('Questionnaire')),
    Remind: () => pickTemplate(linkTo('pages/reply-template/list')),
    MedicalRecordReminder: () => pickTemplate(linkTo('pages/reply-template/list')),
  }

  return function addTasks(node: PlanNode, type: AddableType) {
    asked = { node, type }
    sources[type]()
  }
}
