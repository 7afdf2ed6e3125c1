import type { DataOf } from '@/common/endpoints'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { worksInPharmacy } from '@/common/user'
import { useStore } from '../central'
import type { OpenMatter } from '../openMatters'
import { endsInquiry } from './answer'
import { allTriedAgain, newsOfOrder } from './sending'
import { keptSignature, linkToSigned, ownSignatures, type Signature } from './signatures'

function textOf(signature: Signature) {
  if (signature.isVoid) return '处方需要重新签名'
  const reviewed = worksInPharmacy(useStore().userInfo) ? '处方审核' : '处方'
  return `${endsInquiry(signature) ? '门诊病历' : reviewed}已签名，未提交`
}

async function matterOf({ tradeId = '' }: Signature): Promise<OpenMatter[]> {
  // Without a connection nothing says whose it is, but it is open all the same.
  const reply = await newsOfOrder(request('/trade/get', { id: tradeId }, { showError: false })).catch(
    ignoreNetworkError,
  )
  const order: Partial<DataOf<'/trade/get'>> = (reply?.success && reply.data) || {}
  const signature = keptSignature(tradeId)
  if (!signature) return []
  return [
    {
      id: `signature-${tradeId}`,
      what: textOf(signature),
      whom: order.patientInfo?.name,
      since: signature.signedAt,
      to: linkToSigned(signature, order.patientId),
    },
  ]
}

/** What the user has signed, and the start could not or may not submit, or what must be signed again. */
export async function openSignatures() {
  await allTriedAgain()
  return (await Promise.all(ownSignatures().map(matterOf))).flat()
}
