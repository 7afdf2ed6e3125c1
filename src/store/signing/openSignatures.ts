import type { DataOf } from '@/common/endpoints'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { worksInPharmacy } from '@/common/user'
import { linkTo } from '@/urls/links'
import { useStore } from '../central'
import type { OpenMatter } from '../openMatters'
import { endsInquiry } from './answer'
import { allTriedAgain, newsOfOrder } from './sending'
import { isInDoubt, keptSignature, linkToSigned, ownSignatures, type Signature } from './signatures'

/** There its doctor reads what is new, before it is submitted or corrected. */
const waitsInChat = (signature: Signature) =>
  signature.hasTalked && !signature.isVoid && !isInDoubt(signature)

function textOf(signature: Signature) {
  if (signature.isVoid) return '处方需要重新签名'
  const reviewed = worksInPharmacy(useStore().userInfo) ? '处方审核' : '处方'
  const news = waitsInChat(signature) ? '，聊天里有了新消息' : ''
  return `${endsInquiry(signature) ? '门诊病历' : reviewed}已签名，未提交${news}`
}

async function matterOf({ tradeId = '' }: Signature): Promise<OpenMatter[]> {
  // Without a connection nothing says whose it is, but it is open all the same.
  const reply = await newsOfOrder(request('/trade/get', { id: tradeId }, { showError: false })).catch(
    ignoreNetworkError,
  )
  const order: Partial<DataOf<'/trade/get'>> = (reply?.success && reply.data) || {}
  const signature = keptSignature(tradeId)
  if (!signature) return []
  const { teamId, patientId } = order
  return [
    {
      id: `signature-${tradeId}`,
      what: textOf(signature),
      whom: order.patientInfo?.name,
      since: signature.signedAt,
      to:
        teamId && waitsInChat(signature)
          ? linkTo('pages/inquiry/index', { team_id: teamId, patient_id: patientId })
          : linkToSigned(signature, patientId),
    },
  ]
}

/** What the user has signed, and the start could not or may not submit, or what must be signed again. */
export async function openSignatures() {
  await allTriedAgain()
  return (await Promise.all(ownSignatures().map(matterOf))).flat()
}
