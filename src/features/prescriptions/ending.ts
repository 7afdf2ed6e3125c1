import type { DataOf } from '@/common/endpoints'
import { request } from '@/common/httpClient'
import { storage } from '@/common/storage'
import type { Screen } from '@/composables/useScreen'
import { newsOfOrder } from '@/store/signing/sending'
import { linkTo } from '@/urls/links'
import type { PrescriptionItem, PrescriptionStatus } from './api'
import { readItems } from './loadPrescription'
import { isOver, prescriptionLink, prescriptionProgress } from './progress'

type Order = NonNullable<DataOf<'/trade/get'>>

/** Under what names the phone keeps what is unsaved about an order. */
export const recordDraft = (tradeId?: string) => `outpatient-${tradeId}`
export const prescriptionDraft = (id?: string) => `prescription-${id}`

/** What can't be saved any more is no reason to go on. */
function unsaved(name: string) {
  const left = storage.get(`form-${name}`)?.unsaved as { edited?: object } | undefined
  return Object.keys(left?.edited ?? {}).length ? left : undefined
}

/** Something that an inquiry would end over, and the way there. */
interface Unfinished {
  text: string
  way: string
  to: string
}

const IN_REVIEW: (PrescriptionStatus | undefined)[] = ['Submit', 'AuditPass', 'AuditPassSign']

/** Undefined if its drugs can't be read: without them nobody knows what the question is about. */
async function unfinishedPrescription(order: Order): Promise<Unfinished[] | undefined> {
  const { id, prescription } = order
  const { text, step } = prescriptionProgress(order) ?? {}
  const draft = unsaved(prescriptionDraft(id)) as { edited?: { lines?: PrescriptionItem[] } } | undefined
  if (!draft && !step && !IN_REVIEW.includes(prescription?.status)) return []

  const lines = draft?.edited?.lines ?? (prescription ? await readItems(prescription.id) : [])
  if (!lines) return undefined
  const drugs = lines.map(({ drugGeneralName }) => drugGeneralName).join('、')
  return [
    {
      text: [draft ? '处方未写完' : `处方${text}`, drugs].filter(Boolean).join('：'),
      way: draft ? '继续填写处方' : (step?.text ?? '查看处方'),
      to: prescriptionLink(order),
    },
  ]
}

const unfinishedRecord = ({ id }: Order): Unfinished[] =>
  unsaved(recordDraft(id))
    ? [
        {
          text: '病历有未保存的修改',
          way: '继续填写病历',
          to: linkTo('pages/inquiry/finish-inquiry', { tradeId: id }),
        },
      ]
    : []

/**
 * Before an inquiry ends. If its prescription has a next step or is under review, or something about it is half written
 * on this phone, the doctor chooses. Resolves with the order as it is now if it may end, with an address if the doctor
 * wants to go there first, and else with undefined. `fromChat`: the record is not on the screen.
 */
export async function askToEnd(tradeId: string, { ask, choose }: Screen, fromChat = false) {
  const reply = await newsOfOrder(request('/trade/get', { id: tradeId }, { showLoading: true }))
  if (!reply.success || !reply.data) return undefined
  const order = reply.data
  const prescriptions = isOver(order) ? [] : await unfinishedPrescription(order)
  if (!prescriptions) return undefined

  const unfinished = [...prescriptions, ...(fromChat ? unfinishedRecord(order) : [])]
  if (!unfinished.length) {
    const mayEnd = !fromChat || (await ask({ title: '确认结束当前问诊？', confirmText: '确认' }))
    return mayEnd ? order : undefined
  }
  const title = unfinished.map(({ text }) => text).join('\n')
  const choice = await choose({ title, labels: [...unfinished.map(({ way }) => way), '仍然结束问诊'] })
  return choice === undefined ? undefined : (unfinished[choice]?.to ?? order)
}
