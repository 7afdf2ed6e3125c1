import { editedFields } from '@/common/edits/storedForms'
import type { DataOf } from '@/common/server/endpoints'
import type { Screen } from '@/composables/useScreen'
import { undeliveredMessages, unreadPatientMessages } from '@/store/signing/patientMessages'
import { isInquiryOver, readOrder } from '@/store/signing/sending'
import { prescriptionDraft, recordDraft } from '@/store/signing/signatures'
import { linkTo } from '@/urls/links'
import type { PrescriptionItem, PrescriptionStatus } from './api'
import { readItems } from './loadPrescription'
import { prescriptionLink, prescriptionProgress } from './progress'

type Order = NonNullable<DataOf<'/trade/get'>>

/** Something that the doctor can still do before an inquiry ends, with the page for it. */
interface Step {
  /** The text that says why the inquiry should not end yet. A step without it is offered only along with others. */
  text?: string
  way: string
  to: string
}

const IN_REVIEW: (PrescriptionStatus | undefined)[] = ['Submit', 'AuditPass', 'AuditPassSign']

/**
 * The step for a prescription that is not finished, if there is one. Undefined if its drugs can't be read, since the
 * question names them.
 */
async function unfinishedPrescription(order: Order): Promise<Step[] | undefined> {
  const { id, prescription } = order
  const { text, step } = prescriptionProgress(order) ?? {}
  const edited = editedFields<{ lines: PrescriptionItem[] }>(prescriptionDraft(id))
  if (!edited && !step && !IN_REVIEW.includes(prescription?.status)) return []

  const lines = edited?.lines ?? (prescription ? await readItems(prescription.id) : [])
  if (!lines) return undefined
  const drugs = lines.map(({ drugGeneralName }) => drugGeneralName).join('、')
  return [
    {
      text: [edited ? '处方未写完' : `处方${text}`, drugs].filter(Boolean).join('：'),
      way: edited ? '继续填写处方' : (step?.text ?? '查看处方'),
      to: prescriptionLink(order),
    },
  ]
}

/**
 * The step to the outpatient record. A refused prescription may call for a change there too, for example if the patient
 * does not tolerate a drug.
 */
function recordStep({ id }: Order): Step {
  const to = linkTo('pages/inquiry/finish-inquiry', { tradeId: id })
  return editedFields(recordDraft(id))
    ? { text: '病历有未保存的修改', way: '继续填写病历', to }
    : { way: '修改病历', to }
}

/**
 * Call this before an inquiry ends. It asks the doctor what to do if the prescription has a next step or is under
 * review, if a draft on this phone is not saved, if a message has not reached the patient, or if the patient has written
 * meanwhile. Resolves with the order if the inquiry may end, with an address if the doctor wants to go there first, and
 * otherwise with undefined. `fromChat`: the outpatient record is not on the screen.
 */
export async function askToEnd(tradeId: string, { ask, choose }: Screen, fromChat = false) {
  const reply = await readOrder(tradeId, { showLoading: true })
  if (!reply.success || !reply.data) return undefined
  const order = reply.data
  const isOver = isInquiryOver(order)
  const prescriptions = isOver ? [] : await unfinishedPrescription(order)
  const talk = prescriptions && (isOver ? [] : await unreadPatientMessages(order))
  if (!talk) return undefined

  const unsent = isOver ? [] : undeliveredMessages(order)
  const steps: Step[] = [...prescriptions, ...(fromChat ? [recordStep(order)] : []), ...unsent, ...talk]
  const title = steps.flatMap(({ text }) => text ?? []).join('\n')
  if (!title) {
    const mayEnd = !fromChat || (await ask({ title: '确认结束当前问诊？', confirmText: '确认' }))
    return mayEnd ? order : undefined
  }
  const choice = await choose({ title, labels: [...steps.map(({ way }) => way), '仍然结束问诊'] })
  return choice === undefined ? undefined : (steps[choice]?.to ?? order)
}
