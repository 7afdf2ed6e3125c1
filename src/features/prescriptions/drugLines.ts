import type { Category } from '@/common/categories'
import { isWhole, NOT_WHOLE } from '@/common/numbers'
import type { Fault } from '@/runtime/fault'
import type { Drug, PrescriptionItem } from './api'

export const MAX_DRUGS = 5

/** Binary fractions leave a trace, as in 0.1 × 3 × 10 = 3.0000000000000004, that rounding up would count. */
const exact = (value: number) => Number(value.toPrecision(12))

/** The dose as it is sent: with two decimals. */
const doseOf = ({ drugSingleDose = 0 }: PrescriptionItem) => Math.round(exact(drugSingleDose * 100)) / 100

export const newLine = (drug: Drug, routes: Category[]): PrescriptionItem => ({
  id: null,
  drugId: drug.id,
  stateDrugNo: drug.stateDrugNo,
  drugGeneralName: drug.generalName,
  drugName: drug.productName,
  drugCoverPic: drug.coverPic,
  drugType: drug.type,
  drugSpecification: drug.specification,
  drugRetailPrice: drug.retailPrice,
  minPackageQty: drug.minPackageQty,
  drugPackageUnit: drug.packageUnit,
  drugDoseUnit: drug.unit,
  drugDeliveryRoute: routes.find(({ name }) => name === drug.drugDeliveryRoute)?.name ?? null,
  drugFrequency: '',
  drugFrequencyCode: '',
  drugSingleDose: 1,
  useDays: 1,
  drugQuantity: 1,
  drugRemark: '',
})

/** The packages that a line needs. Without a daily frequency, as with "必要时", its quantity stays. */
function quantityOf(line: PrescriptionItem) {
  const perDay = Number(line.drugFrequencyValue)
  if (!perDay) return line.drugQuantity || 1
  const packages = (doseOf(line) * perDay * (line.useDays ?? 1)) / (Number(line.minPackageQty) || 1)
  return Math.max(1, Math.ceil(exact(packages)))
}

const QUANTITY_INPUTS = ['drugSingleDose', 'drugFrequencyValue', 'useDays']

/** A quantity that the doctor typed holds until the dose, the frequency or the days change. */
export function changedLine(line: PrescriptionItem, changes: Partial<PrescriptionItem>): PrescriptionItem {
  const changed = { ...line, ...changes }
  return QUANTITY_INPUTS.some((name) => name in changes)
    ? { ...changed, drugQuantity: quantityOf(changed) }
    : changed
}

export function additionFault(lines: PrescriptionItem[], drug: Drug) {
  if (lines.length >= MAX_DRUGS) return `最多添加${MAX_DRUGS}个药品`
  if (lines.some(({ drugId }) => drugId === drug.id)) return '该药品已经加过了'
}

/** The part of the form where one value of a drug is entered. */
export const fieldOf = ({ drugId }: PrescriptionItem, name: keyof PrescriptionItem) => `${name} ${drugId}`

export function prescriptionFault(diagnoses: unknown[], lines: PrescriptionItem[]): Fault | undefined {
  if (!diagnoses.length) return { field: 'diagnoses', text: '请先选择诊断' }
  if (!lines.length) return { field: 'drugs', text: '请先选择药品' }
  for (const line of lines) {
    if (!line.drugFrequency) return { field: fieldOf(line, 'drugFrequency'), text: '请先选择用药频率' }
    if (!(doseOf(line) > 0)) return { field: fieldOf(line, 'drugSingleDose'), text: '单次剂量必须大于0' }
    const count = (['useDays', 'drugQuantity'] as const).find((name) => !line[name] || !isWhole(line[name]))
    if (count) return { field: fieldOf(line, count), text: NOT_WHOLE }
  }
}

export const lineToSend = (line: PrescriptionItem) => ({ ...line, id: null, drugSingleDose: doseOf(line) })
