import type { Category } from '@/common/categories'
import { numberFault, type NumberField } from '@/common/numbers'
import type { Fault } from '@/runtime/fault'
import type { Drug, PrescriptionItem } from './api'

export const MAX_DRUGS = 5

/** The fields of a prescribed drug that take a number. */
export const AMOUNTS = {
  drugSingleDose: { label: '单次剂量', decimals: 2 },
  useDays: { label: '用药天数' },
  drugQuantity: { label: '开药量' },
} satisfies Partial<Record<keyof PrescriptionItem, NumberField>>

type Amount = keyof typeof AMOUNTS

/**
 * A drug of the prescription while the doctor edits it. An amount that is no valid number stays as the typed text.
 * `drugQuantity` is set only if it differs from what dose, frequency and days add up to.
 */
export type DrugLine = Omit<PrescriptionItem, Amount | 'id'> & Partial<Record<Amount, number | string>>

/**
 * Removes the error of binary fractions, as in 0.1 × 3 × 10 = 3.0000000000000004, which `Math.ceil` would round up to
 * 4.
 */
const exact = (value: number) => Number(value.toPrecision(12))

function amountFault(line: DrugLine, name: Amount) {
  const field = AMOUNTS[name]
  return numberFault(field, line[name]) ?? (Number(line[name]) > 0 ? undefined : `${field.label}必须大于0`)
}

export const newLine = (drug: Drug, routes: Category[]): DrugLine => ({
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

/**
 * How many packages the dosage takes. Undefined without a daily frequency, as with "必要时", and while dose or days are no
 * valid number.
 */
function packagesNeeded(line: DrugLine) {
  const perDay = Number(line.drugFrequencyValue)
  if (!perDay || amountFault(line, 'drugSingleDose') || amountFault(line, 'useDays')) return undefined
  const packages =
    (Number(line.drugSingleDose) * perDay * Number(line.useDays)) / (Number(line.minPackageQty) || 1)
  return Math.max(1, Math.ceil(exact(packages)))
}

export const quantityOf = (line: DrugLine) => line.drugQuantity ?? packagesNeeded(line) ?? 1

const withOwnQuantity = (line: DrugLine): DrugLine =>
  Number(line.drugQuantity) === packagesNeeded(line) ? { ...line, drugQuantity: undefined } : line

/**
 * A stored drug of a prescription, ready to be edited. It has no id, because each version of a prescription gives its
 * drugs new ones.
 */
export const editableLine = ({ id: _, ...line }: PrescriptionItem) => withOwnQuantity(line)

const QUANTITY_INPUTS = ['drugSingleDose', 'drugFrequencyValue', 'useDays']

/**
 * Applies changes to a drug. A quantity that the doctor typed stays until the dose, the frequency or the days change.
 */
export function changedLine(line: DrugLine, changes: Partial<DrugLine>): DrugLine {
  const changed = { ...line, ...changes }
  const isDosedAnew = QUANTITY_INPUTS.some((name) => name in changes)
  return withOwnQuantity(
    isDosedAnew ? { ...changed, drugQuantity: packagesNeeded(changed) ?? quantityOf(line) } : changed,
  )
}

export function additionFault(lines: DrugLine[], drug: Drug) {
  if (lines.length >= MAX_DRUGS) return `最多添加${MAX_DRUGS}个药品`
  if (lines.some(({ drugId }) => drugId === drug.id)) return '该药品已经加过了'
}

/** The name of the form's part in which one value of a drug is entered. A message about a wrong value points there. */
export const fieldOf = ({ drugId }: DrugLine, name: keyof PrescriptionItem) => `${name} ${drugId}`

export function prescriptionFault(diagnoses: unknown[], lines: DrugLine[]): Fault | undefined {
  if (!diagnoses.length) return { field: 'diagnoses', text: '请先选择诊断' }
  if (!lines.length) return { field: 'drugs', text: '请先选择药品' }
  for (const line of lines) {
    if (!line.drugFrequency) return { field: fieldOf(line, 'drugFrequency'), text: '请先选择用药频率' }
    for (const name of Object.keys(AMOUNTS) as Amount[]) {
      const text = amountFault({ ...line, drugQuantity: quantityOf(line) }, name)
      if (text) return { field: fieldOf(line, name), text }
    }
  }
}

export const lineToSend = (line: DrugLine): PrescriptionItem => ({
  ...line,
  id: null,
  drugSingleDose: Number(line.drugSingleDose),
  useDays: Number(line.useDays),
  drugQuantity: Number(quantityOf(line)),
})

/** How the patient is to take the drugs, in words. */
export const dosageText = (lines: DrugLine[]) =>
  lines
    .map((line) => {
      const { drugGeneralName, drugSingleDose, drugDoseUnit = '', drugFrequency, useDays } = line
      const dose = `${drugGeneralName}每次${drugSingleDose}${drugDoseUnit}`
      const packages = `共${quantityOf(line)}${line.drugPackageUnit ?? ''}`
      const parts = [dose, drugFrequency, `${useDays}天`, packages, line.drugDeliveryRoute, line.drugRemark]
      return parts.filter(Boolean).join('，')
    })
    .join('；')
