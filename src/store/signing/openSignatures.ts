import type { DataOf } from '@/common/endpoints'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { worksInPharmacy } from '@/common/user'
import { useStore } from '../central'
import type { OpenMatter } from '../openMatters'
import { endsInquiry } from './answer'
import { allTriedAgain, newsOfOrder } from './sending'
import { linkToSigned, ownSignatures, unsentSignature, type Signature } from './signatures'

function nameOf(signature: Signature) {
  if (endsInquiry(signature)) return '门诊病历'
  return worksInPharmacy(useStore().userInfo) ? '处方审核' : '处方'
}

async function matterOf({ tradeId = '' }: Signature): Promise<OpenMatter[]> {
  // Without a connection nothing says whose it is, but it is open all the same.
  const reply = await newsOfOrder(request('/trade/get', { id: tradeId }, { showError: false })).catch(
    ignoreNetworkError,
  )
  const order: Partial<DataOf<'/trade/get'>> = (reply?.success && reply.data) || {}
  const signature = unsentSignature(tradeId)
  if (!signature) return []
  return [
    {
      id: `signature-${tradeId}`,
      what: `${nameOf(signature)}已签名，未提交`,
      whom: order.patientInfo?.name,
      since: signature.signedAt,
      to: linkToSigned(signature, order.patientId),
    },
  ]
}

/** What the user has signed, and the start could not or may not submit. */
export async function openSignatures() {
  await allTriedAgain()
  return (await Promise.all(ownSignatures().map(matterOf))).flat()
}
