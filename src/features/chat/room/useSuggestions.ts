import { ref, shallowRef, watch } from 'vue'
import { formKey } from '@/common/edits/storedForms'
import { listUnsentForms } from '@/common/edits/unsentForms'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { useOverwriteQuestion } from '@/composables/useOverwriteQuestion'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { answerFrom, answerText } from '@/features/answers/answer'
import { logger } from '@/platform/logger'
import { msg } from '@/runtime/toast'
import { messagesAfter } from '@/store/newestMessages'
import type { ImMessage } from '../api'
import { isOwn } from '../messages/context'
import { isFromOthers } from './unseen'
import type { MessageWindow } from './useMessageWindow'
import type { Room } from './useRoom'

const OVERTAKEN_MS = 300_000
const OVERTAKEN = { content: '患者之后又发来消息，仍要发送这条回答吗？', confirmText: '仍然发送' }
const DUPLICATE_TEMPLATE = '请勿添加重复的模板'

/** The storage name of the edited copy of a suggestion. */
export const draftNameOf = ({ imChatRoomId, id }: ImMessage) => `suggestion-${imChatRoomId}-${id}`

/**
 * The content of an answer as a text, to tell whether the doctor has edited a suggestion. The order of the pictures
 * does not count.
 */
function substance({ content, msgExtData: data }: ImMessage) {
  const rest = data?.contentType === 'Text' ? [...(data.pictureUrl ?? [])].sort() : (data?.text ?? '')
  return JSON.stringify([data?.contentType, content, rest])
}

const answerIn = ({ content, msgExtData: extData }: ImMessage) =>
  answerFrom({ contentType: extData?.contentType, content, extData })

/** Whether the patient has written again more than five minutes after the suggestion came. */
async function isOvertaken({ imChatRoomId = '', createTimestamps = 0 }: ImMessage) {
  const later = await messagesAfter(createTimestamps + OVERTAKEN_MS, imChatRoomId)
  return !!later?.some((message) => message.senderRole === 'User' && isFromOthers(message))
}

/** What the doctor does with Orvena's suggested answers. They stay on screen when the chat has closed. */
export function useSuggestions(
  room: Room,
  messages: MessageWindow,
  closedBecause: () => string | undefined,
  onSent: () => unknown,
) {
  const screen = useScreen()
  const edited = shallowRef<ImMessage>()
  /** Whether the suggestion in the edit panel is obsolete, since somebody else has answered or dismissed it. */
  const isObsolete = ref(false)

  function takeAway(id: string) {
    messages.remove([id])
    if (edited.value?.id === id) isObsolete.value = true
    else screen.tellFailed('该提问已由同事处理')
  }

  async function isGone(id: string) {
    const reply = await request('/im-message/get', { id }, { showError: false })
    return !reply.success || !reply.data
  }

  function edit(suggestion: ImMessage) {
    isObsolete.value = false
    if (room.can('CustomReply') === false) msg('您还没有自定义回复患者的权限')
    else edited.value = suggestion
  }

  /**
   * Opens an edited copy that the doctor had sent, but that was not delivered before the app ended. If the suggestion
   * is gone by now, the panel closes and the doctor's text goes back to the chat.
   */
  async function editLeft(imChatRoomId: string) {
    const start = formKey(draftNameOf({ imChatRoomId, id: '' }))
    const left = listUnsentForms().find(({ id }) => id.startsWith(start))
    if (!left) return
    const id = left.id.slice(start.length)
    const reply = await request('/im-message/get', { id }, { showError: false }).catch(ignoreNetworkError)
    if (!reply) return
    const suggestion = reply.success ? reply.data : undefined
    edit({ ...suggestion, id, imChatRoomId })
    isObsolete.value = !suggestion
  }
  watch(
    () => room.record?.id,
    (id) => id && editLeft(id),
  )

  const mayOverwrite = useOverwriteQuestion({
    names: { answer: '模板中的答案' },
    texts: { answer: answerText },
  })

  /** Asks the doctor before the save overwrites a template that was changed after the suggestion was made. */
  async function mayReplaceTemplate(suggested: ImMessage, answer: ImMessage) {
    const id = suggested.msgExtData?.tepmlateId
    const reply = id && (await request('/orvenaReplyTemplate/get', { id }, { showError: 'network' }))
    // If the template was deleted, the save creates a new one.
    if (!reply || !reply.success || !reply.data) return true
    const there = answerFrom(reply.data)
    const [before, here] = [answerIn(suggested), answerIn(answer)]
    const isKnown = [before, here].some((known) => answerText(known) === answerText(there))
    return isKnown || mayOverwrite([{ path: 'answer', there, here }])
  }

  function isClosed() {
    const reason = closedBecause()
    if (reason) msg(reason)
    return !!reason
  }

  async function sendAnswer(answer: ImMessage, saveToTemplate = false): Promise<void> {
    if (isClosed()) return
    const { id, content, msgExtData: extData } = answer
    const suggested = messages.rows.find((row) => row.id === id) ?? edited.value ?? answer
    const isEdited = substance(answer) !== substance(suggested)
    if (!isEdited && (await isOvertaken(suggested)) && !(await screen.ask(OVERTAKEN))) return
    if (saveToTemplate && !(await mayReplaceTemplate(suggested, answer))) return
    // The patient may have died while a dialog was open.
    if (isClosed()) return
    logger.track('doctor_send_semiautomatic_orvena', {
      group_id: answer.teamId,
      doctor_send_time: answer.createTime,
      doctor_is_revisecontent: Number(isEdited),
      doctor_is_revisetemplate: Number(saveToTemplate),
      doctor_send_answertype: extData?.contentType,
    })
    const model = {
      content,
      contentType: extData?.contentType,
      extData,
      id: extData?.tepmlateId,
      title: extData?.title ?? '',
    }
    const body = { autoMsgId: id, chatroomId: answer.imChatRoomId, saveToTemplate, model }
    const reply = await write('/orvenaReplyTemplate/send', body, { showError: 'network' })
    if (reply.message === DUPLICATE_TEMPLATE && !reply.success) {
      const sendPlain = await screen.ask({
        title: '提示',
        content: '修改过的问题答案模板库已存在，不能重复添加至模板库，是否直接发送此问题答案给患者？',
        confirmText: '直接发送',
      })
      return sendPlain ? sendAnswer(answer) : undefined
    }
    if (!reply.success && (await isGone(id))) return takeAway(id)
    if (!reply.success) return void screen.tellFailed(reply.message)
    screen.tellDone('发送成功')
    messages.remove([id])
    // The panel may show this suggestion, even if the answer was sent from the list. It then closes.
    if (edited.value?.id === id) edited.value = undefined
    onSent()
  }

  const send = useSubmit(sendAnswer)

  return {
    /** The suggestion in the edit panel. */
    edited,
    isObsolete,
    edit,
    /** Removes the suggestions that a message answers. */
    hear(message: ImMessage) {
      const ids = message.msgExtData?.autoMsgList ?? []
      if (ids.length) messages.remove(ids)
      // If the message is the answer that the panel is sending, the reply to that request closes the panel.
      if (edited.value && ids.includes(edited.value.id) && !(isOwn(message) && send.busy))
        isObsolete.value = true
    },
    /** Sends a suggestion, or an edited copy of it, and closes the panel once the server has it. */
    send,
    dismiss: useSubmit(async ({ id }: ImMessage) => {
      if ((await write('/im-message/delete', { id })).success || (await isGone(id))) messages.remove([id])
    }),
  }
}
