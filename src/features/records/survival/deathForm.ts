import { midnightOf } from '@/common/dates'
import type { Fault } from '@/runtime/fault'
import type { ParseNode, RecordModel } from '../api'
import { child, childrenOf, fieldText } from '../tree'
import { ALIVE, DEAD, OTHER, otherText, picturesIn, statusOf } from './survival'

const TEMPLATE_NAME = '死亡记录'

/** A field of the survival form. It is saved with all its members, because other clients draw their forms from them. */
export interface DeathRecordField extends ParseNode {
  title: string
  selectItems?: string[]
  tip?: string
  /** Whether the field is asked of a living patient too. */
  show?: boolean
  required?: boolean
}

const select = (title: string, selectItems: string[]): DeathRecordField => ({
  title,
  controlType: 'SingleSelect',
  selectItems,
  tip: `请选择${title}`,
})

const RELATED = ['是', '否', '不详']
const ALWAYS = { show: true, required: true }

const DEATH_FIELDS: DeathRecordField[] = [
  { title: '死亡日期', controlType: 'Date', tip: '请选择死亡日期' },
  { title: '死亡原因', controlType: 'Input', tip: '请选输入死亡原因' },
  select('是否与病程进展相关', RELATED),
  select('是否与治疗相关', RELATED),
  select('信息提供人', ['配偶', '儿子', '女儿', '孙子', '孙女', '父亲', '母亲', '兄弟', '姐妹', OTHER]),
  select('获知渠道', ['本平台', '微信', '电话', '短信', '他人转达', OTHER]),
]
const PICTURES: DeathRecordField = { title: '上传图片', controlType: 'Picture' }

/**
 * What the doctor has entered in the survival form. `values` holds the answers and `others` the texts for "其他", by the
 * title of their field.
 */
export interface SurvivalAnswers {
  values: Partial<Record<string, string>>
  others: Partial<Record<string, string>>
  pictures: string[]
}

/** How the survival form looks and is checked. Doctors and data managers have different ones. */
export interface SurvivalForm {
  fields: DeathRecordField[]
  /** The labels of the two radio buttons for the patient's status: alive, and dead. */
  statusLabels: [string, string]
  preset: string
  /** Whether the form can save only a death. */
  deathOnly: boolean
  /** Finds the first answer that is missing. The fault's `field` is the title of the form field. */
  fault(answers: SurvivalAnswers): Fault | undefined
}

const DOCTOR_FIELDS: DeathRecordField[] = [
  {
    title: '生存状态',
    controlType: 'SingleRadio',
    selectItems: [ALIVE, DEAD],
    tip: '请选择生存状态',
    ...ALWAYS,
  },
  ...DEATH_FIELDS,
  { title: '随访日期', controlType: 'Date', tip: '请选择日期', ...ALWAYS },
  PICTURES,
]

const DATA_MANAGER_FIELDS: DeathRecordField[] = [
  ...DEATH_FIELDS,
  { title: '获知日期', controlType: 'Date', tip: '请选择获知日期' },
]

export const SURVIVAL_FORMS: Record<'doctor' | 'dataManager', SurvivalForm> = {
  doctor: {
    fields: DOCTOR_FIELDS,
    statusLabels: [ALIVE, DEAD],
    preset: '',
    deathOnly: false,
    fault(answers) {
      const open = DOCTOR_FIELDS.find((field) => isRequired(field, answers) && !answers.values[field.title])
      return open && { text: `请选择${open.title}`, field: open.title }
    },
  },
  dataManager: {
    fields: [...DATA_MANAGER_FIELDS, PICTURES],
    statusLabels: ['是', '否'],
    preset: ALIVE,
    deathOnly: true,
    fault({ values, others }) {
      const open = DATA_MANAGER_FIELDS.find(({ title }) => !values[title])
      const untold = DATA_MANAGER_FIELDS.find(({ title }) => values[title] === OTHER && !others[title])
      if (open?.tip) return { text: open.tip, field: open.title }
      return untold && { text: `请输入${untold.title}其他信息`, field: untold.title }
    },
  },
}

const isDeath = ({ values }: SurvivalAnswers) => values.生存状态 === DEAD

export const isAsked = (field: DeathRecordField, answers: SurvivalAnswers) => !!field.show || isDeath(answers)

/** Whether a field of the survival form is required. For a death, only the status itself is. */
export const isRequired = (field: DeathRecordField, answers: SurvivalAnswers) =>
  !!field.required && !isDeath(answers)

/**
 * The answers that a stored survival record gives to this form. They are found by title, so a record that was made with
 * the other form can be edited too.
 */
export function answersIn(form: SurvivalForm, root?: ParseNode): SurvivalAnswers {
  const byTitle = (read: (title: string) => string) =>
    Object.fromEntries(form.fields.map(({ title }) => [title, read(title)]))
  return {
    values: { ...byTitle((title) => fieldText(root, title)), 生存状态: root ? statusOf(root) : form.preset },
    others: byTitle((title) => otherText(child(root, title))),
    pictures: picturesIn(root),
  }
}

/** A field of the survival form as it is saved. One that the status hides keeps what it holds. */
function writtenField(field: DeathRecordField, answers: SurvivalAnswers): ParseNode {
  if (field.controlType === 'Picture') return { ...field, value: answers.pictures }
  const value = answers.values[field.title] || (field.show ? '' : null)
  if (!field.selectItems?.includes(OTHER)) return { ...field, value }
  const childrenValue = (value === OTHER && answers.others[field.title]) || null
  return {
    ...field,
    value,
    childrenValue,
    children: [{ title: OTHER, controlType: 'Input', value: childrenValue }],
  }
}

/**
 * The survival record to save, without its patient. The record's other trees are kept, and so are the fields that this
 * form does not have.
 */
export function survivalModel(
  form: SurvivalForm,
  answers: SurvivalAnswers,
  trees: ParseNode[] = [],
  place = 0,
): RecordModel {
  const isForeign = ({ title }: ParseNode) => !form.fields.some((field) => field.title === title)
  const kept = childrenOf(trees[place]).filter(isForeign)
  const children = [...form.fields.map((field) => writtenField(field, answers)), ...kept]
  const root: ParseNode = { title: TEMPLATE_NAME, controlType: 'Text', children }
  const deathDay = fieldText(root, '死亡日期').slice(0, 10)
  return {
    diagnosisTimeObj: deathDay && midnightOf(deathDay),
    patientMedicalType: 'DeathCertificate',
    parseResult: JSON.stringify(Object.assign([...trees], { [place]: root })),
    parseTemplateName: TEMPLATE_NAME,
  }
}
