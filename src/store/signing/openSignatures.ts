import { ignoreNetworkError } from '@/common/server/httpClient'
import { worksInPharmacy } from '@/common/user'
import { linkTo } from '@/urls/links'
import { useStore } from '../central'
import type { OpenMatter } from '../openMatters'
import { endsInquiry } from './answer'
import { isOver, readOrder, voidText } from './sending'
import { dropSignature, keptSignature, linkToSigned, ownSignatures, type Signature } from './signatures'

function textOf(signature: Signature) {
  const reviewed = worksInPharmacy(useStore().userInfo) ? '处方审核' : '处方'
  return `${endsInquiry(signature) ? '门诊病历' : reviewed}已签名，未提交`
}

async function matterOf({ tradeId = '' }: Signature): Promise<OpenMatter[]> {
  // Without a connection the patient's name is missing, but the document is still open.
  const reply = await readOrder(tradeId, { showError: false }).catch(ignoreNetworkError)
  const order = reply?.success ? reply.data : undefined
  const signature = keptSignature(tradeId)
  if (!signature) return []
  const isTooLate = signature.isVoid && order && isOver(order)
  return [
    {
      id: `signature-${tradeId}`,
      what: signature.isVoid ? voidText(order) : textOf(signature),
      whom: order?.patientInfo?.name,
      since: signature.signedAt,
      to: isTooLate ? linkTo('pages/order/personal-detail', { id: tradeId }) : linkToSigned(signature),
      end: () => isTooLate && dropSignature(tradeId),
    },
  ]
}

/** Documents that the user has signed and the server does not have, or that must be signed again. */
export const openSignatures = async () => (await Promise.all(ownSignatures().map(matterOf))).flat()
