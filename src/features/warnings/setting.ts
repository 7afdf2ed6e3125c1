import { areEqual } from '@/common/edits/merge'
import { numberFault } from '@/common/numbers'
import { spanOf } from '@/common/results/labResults'
import type { TeamPatient } from '@/features/patients/api'
import { namesOf } from '@/features/patients/namesOf'
import type { Fault } from '@/runtime/fault'
import type { EarlyWarningSetting, GradedRange, IndicatorRange, NoticeSlot, SettingUpdate } from './api'
import { entriesTitled } from './indicators'
import { channelsOf, placeSlots, type EditedSlot } from './notices'

/**
 * What the editor of a warning setting starts from. For a new setting, `parseTemplateName` is the label of an
 * indicator.
 */
export interface EditorInfo extends Partial<EarlyWarningSetting> {
  edit?: boolean
  min?: GradedRange['minNormalValue']
  max?: GradedRange['maxNormalValue']
}

export const rangeOf = (setting?: EarlyWarningSetting) =>
  setting?.keyIndicatorsRule?.keyIndicatorsCTCAEList?.[0]

/**
 * The reference range of an indicator in the catalogue, without bounds if the entry does not say which range is normal.
 * Its list may be one of CTCAE grades. Each of them either repeats the normal range, or has a range of its own, in which
 * a result is abnormal.
 */
export function referenceOf({ keyIndicatorsRule, ...entry }: EarlyWarningSetting): IndicatorRange {
  const ranges = keyIndicatorsRule?.keyIndicatorsCTCAEList ?? []
  const ungraded = ranges.filter(({ ctcae }) => !ctcae)
  const [range, ...others] = ungraded.length ? ungraded : ranges
  const isClear = others.every((other) => areEqual(spanOf(other), spanOf(range)))
  return spanOf(entry) || !isClear ? entry : { ...entry, ...range }
}

export function editorInfo(setting: EarlyWarningSetting): EditorInfo {
  const { id, parseTemplateId, parseTemplateName, keyIndicators, shortKeyIndicators, patientId } = setting
  const { minNormalValue: min, maxNormalValue: max, unit } = rangeOf(setting) ?? {}
  const { earlyWarningSettingNoticeList } = setting
  const indicator = { parseTemplateId, parseTemplateName, keyIndicators, shortKeyIndicators, unit }
  return { id, ...indicator, min, max, earlyWarningSettingNoticeList, patientId, edit: true }
}

/**
 * The id of the patient on whose page a warning limit is shown: the one from whose page the doctor came, if the limit
 * applies there, else the one for whom it was made.
 */
export const shownPatient = ({ patientId, relPatientList = [] }: EarlyWarningSetting, cameFrom?: string) =>
  relPatientList.some((row) => row.patientId === cameFrom) ? cameFrom : patientId

const sheetFields = ({ parseTemplateId = '', parseTemplateName = '' }: EditorInfo) => ({
  parseTemplateId,
  parseTemplateName,
})

const typedFields = ({ keyIndicators = '', shortKeyIndicators = '', unit = '', min, max }: EditorInfo) => ({
  keyIndicators,
  shortKeyIndicators,
  unit,
  min: String(min ?? ''),
  max: String(max ?? ''),
})

/** The form fields that are filled in when the doctor chooses an indicator from the catalogue. */
export const indicatorFields = (entry: EarlyWarningSetting) => typedFields(editorInfo(entry))

/**
 * The form fields after the doctor has chosen another lab sheet: those of the indicator are empty. `entry` is any
 * catalogue entry of that sheet.
 */
export const emptySheetFields = (entry: EarlyWarningSetting) => ({
  ...sheetFields(entry),
  ...typedFields({}),
})

export type SettingForm = ReturnType<typeof startingForm>

/**
 * What the form for a warning setting starts with: the edited setting, else the catalogue's entry for the indicator
 * from which the doctor came, else nothing.
 */
export function startingForm(info: EditorInfo, catalogue: EarlyWarningSetting[]) {
  const entry = entriesTitled(info.parseTemplateName ?? '', catalogue).at(-1)
  const source = info.edit ? info : entry ? editorInfo(entry) : {}
  return {
    id: (info.edit && info.id) || '',
    ...sheetFields(source),
    ...typedFields(source),
    slots: placeSlots(info.edit ? info.earlyWarningSettingNoticeList : []),
  }
}

/**
 * The number fields for the lower and the upper bound of a warning range. A bound may lie below 0, as for a base
 * excess.
 */
export const BOUNDS = {
  min: { label: '自定义范围下限', decimals: 4, signed: true },
  max: { label: '自定义范围上限', decimals: 4, signed: true },
}

/** The names of the warning setting's fields, for the question about a conflict. */
const NAMES = {
  parseTemplateId: '检查项目',
  parseTemplateName: '检查项目',
  keyIndicators: '预警指标',
  shortKeyIndicators: '预警指标',
  unit: '预警指标',
  min: BOUNDS.min.label,
  max: BOUNDS.max.label,
  slots: '提醒设置',
  patients: '同步患者',
}

/**
 * How two doctors' changes to a warning limit are merged. The bounds belong to their indicator, and are not merged with
 * those of another one.
 */
export const SETTING_MERGING = {
  names: NAMES,
  texts: {
    parseTemplateId: () => '',
    shortKeyIndicators: () => '',
    slots: (slots: EditedSlot[]) =>
      slots
        .filter(({ checked }) => checked)
        .map((slot) => [slot.showTimeStep, ...channelsOf(slot)].join(' '))
        .join('\n'),
    patients: namesOf,
  },
  mergeByPart: ['form'],
  mergeByEntry: ['patients'],
  mergeTogether: [[...Object.keys(sheetFields({})), ...Object.keys(typedFields({}))]],
  mergeSubject: 'keyIndicators',
}

export function settingFault({
  parseTemplateId,
  keyIndicators,
  min,
  max,
  slots,
}: SettingForm): Fault | undefined {
  const ticked = slots.filter(({ checked }) => checked)
  const misread = { min: numberFault(BOUNDS.min, min), max: numberFault(BOUNDS.max, max) }
  const checks: [passes: unknown, field: string, text?: string][] = [
    [parseTemplateId, 'sheet', '检查项目不能为空'],
    [keyIndicators, 'indicator', '预警指标不能为空'],
    [min, 'min', '请输入自定义下限'],
    [!misread.min, 'min', misread.min],
    [max, 'max', '请输入自定义上限'],
    [!misread.max, 'max', misread.max],
    [ticked.length, 'slots', '请选择提醒时间'],
    [ticked.every((slot) => channelsOf(slot).length), 'slots', '请选择提醒方式'],
  ]
  const [, field, text] = checks.find(([passes]) => !passes) ?? []
  return field && text ? { field, text } : undefined
}

export function settingUpdate(
  { min, max, slots, ...fields }: SettingForm,
  owner: { patientId: string; teamId: string },
  patients: TeamPatient[],
): SettingUpdate {
  const { parseTemplateId, unit } = fields
  const range = { maxNormalValue: max, minNormalValue: min, unit }
  const ticked = slots.flatMap((slot): NoticeSlot[] =>
    slot.checked ? [{ ...slot, parseTemplateId, teamId: owner.teamId }] : [],
  )
  return {
    model: {
      ...fields,
      ...owner,
      earlyWarningSettingType: 'Patient',
      keyIndicatorsRule: { keyIndicatorsCTCAEList: [range] },
    },
    earlyWarningSettingNoticeModels: ticked,
    earlyWarningSettingPatientModels: patients.map(({ patientId, teamId }) => ({
      earlyWarningSettingType: 'Patient',
      parseTemplateId,
      patientId,
      teamId,
    })),
  }
}
