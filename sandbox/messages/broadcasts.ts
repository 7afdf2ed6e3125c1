import type { BatchMessage } from '@/features/broadcasts/api'
import type { Draft } from '../chat/compose'
import { postMessage } from '../chat/post'
import { findTeamPatients } from '../patients'
import { articlesIn } from '../seed/articles'
import { FORMS } from '../seed/formCatalogue'
import { teamPatientOf, type StoredTeamPatient } from '../seed/patients'
import { mayDo, memberOf } from '../seed/teams'
import { found, refuse, serve, type Context } from '../serve'

/** The chat messages that each recipient gets. */
function draftsOf({ world, user }: Context, { msgType, messageContent, msgExtData }: BatchMessage): Draft[] {
  const card = (msgType: Draft['msgType'], { id, title }: { id: string; title?: string }): Draft => ({
    from: user.id,
    msgType,
    content: title,
    msgExtData: { targetId: id },
  })
  if (typeof messageContent === 'string') {
    return [{ from: user.id, msgType, content: messageContent.replaceAll('\n', '<br/>'), msgExtData }]
  }
  const articles = (msgExtData.patientEduIds ?? []).map((id) =>
    card('PatientEducation', found(articlesIn(world), id)),
  )
  const forms = (msgExtData.targetIds ?? []).map((id) => found(FORMS, id))
  return [...articles, ...forms.map((form) => card(form.formType ?? msgType, form))]
}

/** Delivers to all or, if one of them may not be written to, to none. */
function deliver(
  { world, user }: Context,
  recipients: StoredTeamPatient[],
  drafts: Draft[],
  needsCustomReply: boolean,
) {
  for (const { teamId } of recipients) {
    const member = memberOf(world, teamId, user.id)
    if (!member || (needsCustomReply && !mayDo(member, 'CustomReply'))) refuse(-403, '您没有该团队的群发权限')
  }
  for (const recipient of recipients) {
    for (const draft of drafts) postMessage(world, recipient, structuredClone(draft))
  }
  return {}
}

export const broadcasts = serve({
  '/im-message/batch-send': (body, context) => {
    const chosen = body.imMessageBatchList.flatMap(
      ({ teamId, patientId }) => teamPatientOf(context.world, teamId, patientId) ?? [],
    )
    const recipients = [...new Set(chosen)].filter(({ status }) => status === 'Bind')
    if (!recipients.length) refuse(-400, '没有可发送的患者')
    return deliver(context, recipients, draftsOf(context, body), typeof body.messageContent === 'string')
  },

  '/notice/send': ({ model: { content, extData, receiveTeamList } }, context) => {
    const recipients = receiveTeamList.flatMap((teamId) =>
      findTeamPatients({ teamId, status: 'Bind', isDeath: false }, context),
    )
    const notice: Draft = {
      from: context.user.id,
      msgType: 'Notice',
      content: content.replaceAll('\n', '<br/>'),
      msgExtData: extData,
    }
    return deliver(context, recipients, [notice], true)
  },
})
