import type { BatchMessage } from '@/features/broadcasts/api'
import type { NewMessage } from '../chat/compose'
import { postMessage } from '../chat/post'
import { findTeamPatients } from '../patients'
import { requireMember, requireRight } from '../rights'
import { articlesIn } from '../seed/articles'
import { FORMS } from '../seed/formCatalogue'
import { teamPatientOf, type StoredTeamPatient } from '../seed/patients'
import { requireRow, refuse, serve, type Context } from '../serve'

/** The chat messages that each recipient of a broadcast gets. */
function draftsOf(
  { world, user }: Context,
  { msgType, messageContent, msgExtData }: BatchMessage,
): NewMessage[] {
  const card = (
    msgType: NewMessage['msgType'],
    { id, title }: { id: string; title?: string },
  ): NewMessage => ({
    from: user.id,
    msgType,
    content: title,
    msgExtData: { targetId: id },
  })
  if (typeof messageContent === 'string') {
    return [{ from: user.id, msgType, content: messageContent.replaceAll('\n', '<br/>'), msgExtData }]
  }
  const articles = (msgExtData.patientEduIds ?? []).map((id) =>
    card('PatientEducation', requireRow(articlesIn(world), id)),
  )
  const forms = (msgExtData.targetIds ?? []).map((id) => requireRow(FORMS, id))
  return [...articles, ...forms.map((form) => card(form.formType ?? msgType, form))]
}

function deliver({ world }: Context, recipients: StoredTeamPatient[], drafts: NewMessage[]) {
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
    for (const { teamId } of recipients) {
      if (typeof body.messageContent === 'string') requireRight(context, teamId, 'CustomReply')
      else requireMember(context, teamId)
    }
    return deliver(context, recipients, draftsOf(context, body))
  },

  '/notice/send': ({ model: { content, extData, receiveTeamList } }, context) => {
    for (const teamId of receiveTeamList) requireRight(context, teamId, 'CustomReply')
    const recipients = receiveTeamList.flatMap((teamId) =>
      findTeamPatients({ teamId, status: 'Bind', isDeath: false }, context),
    )
    const notice: NewMessage = {
      from: context.user.id,
      msgType: 'Notice',
      content: content.replaceAll('\n', '<br/>'),
      msgExtData: extData,
    }
    return deliver(context, recipients, [notice])
  },
})
