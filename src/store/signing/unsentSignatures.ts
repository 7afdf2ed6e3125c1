import type { UnsentItem } from '@/common/edits/storedForms'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { worksInPharmacy } from '@/common/user'
import { linkTo } from '@/urls/links'
import { useStore } from '../central'
import { endsInquiry } from './answer'
import { isInquiryOver, readSigned, voidText } from './sending'
import {
  dropSignature,
  findSignature,
  linkToSigned,
  orderIdOf,
  ownSignatures,
  type Signature,
} from './signatures'

function textOf(signature: Signature) {
  const reviewed = worksInPharmacy(useStore().userInfo) ? '处方审核' : '处方'
  return `${endsInquiry(signature) ? '门诊病历' : reviewed}已签名，未提交`
}

async function readName(patientId?: string) {
  const reply = patientId && (await request('/patient/get', { id: patientId }, { showError: false }))
  return reply && reply.success ? reply.data?.name : undefined
}

async function unsentItemsOf(given: Signature): Promise<UnsentItem[]> {
  // If the order can't be read, the document is still listed, without the patient's name.
  const reply = await readSigned(given, { showError: false }).catch(ignoreNetworkError)
  const order = reply?.success ? reply.data : undefined
  const whom = order?.patientInfo?.name ?? (await readName(order?.patientId).catch(ignoreNetworkError))
  const id = orderIdOf(given)
  const signature = findSignature(id)
  if (!signature) return []
  const isTooLate = signature.isVoid && order && isInquiryOver(order)
  return [
    {
      id: `signature-${id}`,
      what: signature.isVoid ? voidText(order) : textOf(signature),
      whom,
      since: signature.signedAt,
      to: isTooLate ? linkTo('pages/order/personal-detail', { id }) : linkToSigned(signature),
      end: () => isTooLate && dropSignature(id),
    },
  ]
}

/** Documents that the user has signed and the server does not have, or that must be signed again. */
export const listUnsentSignatures = async () => (await Promise.all(ownSignatures().map(unsentItemsOf))).flat()
