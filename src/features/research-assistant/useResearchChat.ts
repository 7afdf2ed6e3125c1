import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { readMetaData } from '@/common/server/metaData'
import { write } from '@/common/server/write'
import { useLoader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { logger } from '@/platform/logger'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import { msg } from '@/runtime/toast'
import { streamAnswer } from './answerStream'
import type { ResearchMessage } from './api'
import { mergerInto, messageFrom } from './conversation'

/** One conversation with the assistant. `onGrow` is called for each piece of an answer. */
export function useResearchChat(onGrow: () => unknown) {
  const screen = useScreen()
  const page = usePage()
  const query = ref('')
  const dataThinkingEnabled = ref(false)
  const chatSessionId = ref('')
  const turns = ref<ResearchMessage[]>([])
  /** Whether the conversation shows from its beginning, where the welcome texts are. */
  const welcomed = ref(true)
  /** The answer that the doctor waits for. An answer that was stopped may still grow, but is no longer this one. */
  const awaited = shallowRef<ResearchMessage>()

  const closing = new AbortController()
  onScopeDispose(() => closing.abort())

  const welcome = useLoader(async () => {
    const texts = await readMetaData('AiChatWelcomeMsg', { via: 'get' })
    return Array.isArray(texts) ? texts.filter(Boolean).reverse() : []
  })
  const messages = computed(() => [...((welcomed.value && welcome.data) || []), ...turns.value])

  async function createSession(question: string) {
    const reply = await request('/api/llm/chatMsg/createSession', { query: question })
    if (!reply.success) return false
    chatSessionId.value = reply.data?.chatSessionId ?? ''
    if (!chatSessionId.value) msg('会话创建失败，请稍后重试！')
    return !!chatSessionId.value
  }

  async function listen(question: string) {
    const answer = reactive<ResearchMessage>({ type: 'Ai' })
    const merge = mergerInto(answer)
    turns.value.push({ type: 'User', content: question }, answer)
    awaited.value = answer

    const body = {
      query: question,
      chatSessionId: chatSessionId.value,
      dataThinkingEnabled: dataThinkingEnabled.value,
    }
    await streamAnswer(body, closing.signal, {
      onOpen() {
        if (query.value.trim() === question) query.value = ''
      },
      onMessage(data) {
        merge(data)
        if (awaited.value === answer) onGrow()
      },
    }).catch((error) => {
      if (closing.signal.aborted) return
      logger.errLogger(error)
      // The doctor has stopped this answer, so its failure must change neither the field nor the conversation.
      if (awaited.value !== answer) return
      msg('网络不稳定')
      // Puts the question back into the field, to be asked again. If no part of the answer has arrived, the question
      // also leaves the conversation.
      query.value ||= question
      if (answer.loadingType) answer.isBrokenOff = true
      else turns.value = turns.value.slice(0, -2)
    })

    answer.loadingType = undefined
    if (awaited.value === answer) awaited.value = undefined
  }

  const ask = useSubmit(async () => {
    const question = query.value.trim()
    if (!question) return msg('请输入你想探索的研究问题')
    if (!pageTextsFit(page)) return
    if (chatSessionId.value || (await createSession(question))) void listen(question)
  })

  const stop = useSubmit(async () => {
    const answer = awaited.value
    if (!answer) return
    awaited.value = undefined
    // eslint-disable-next-line no-restricted-syntax -- nobody waits for this answer any more, even if the call fails
    await write('/api/llm/chatMsg/stopChat', { chatSessionId: chatSessionId.value }, { showError: false })
  })

  /** Shows another conversation. A question that was typed meanwhile stays in the field. */
  function show(id: string, shown: ResearchMessage[], fromStart: boolean) {
    dataThinkingEnabled.value = false
    chatSessionId.value = id
    turns.value = shown
    welcomed.value = fromStart
  }

  const openSession = useSubmit(async (id: string) => {
    const body = { page: 1, size: 10, query: { chatSessionId: id } }
    const reply = await request('/api/llm/researchMessage/historyMessage', body)
    if (reply.success) show(id, reply.list.map(messageFrom).reverse(), !reply.next_page)
  })

  const beingRated = new Set<ResearchMessage>()
  /** Rates an answer as helpful or not. A second tap on the same thumb takes that back. */
  async function rate(answer: ResearchMessage, liked: boolean) {
    if (beingRated.has(answer)) return
    const before = answer.isGiveLike
    const isGiveLike = before === liked ? null : liked
    answer.isGiveLike = isGiveLike
    beingRated.add(answer)
    const reply = await write('/api/llm/researchMessage/giveLike', { isGiveLike, msgId: answer.id }).catch(
      ignoreNetworkError,
    )
    beingRated.delete(answer)
    if (reply?.success) screen.tellDone('操作成功')
    else answer.isGiveLike = before
  }

  const busy = computed(() => !!awaited.value || openSession.busy)

  return reactive({
    query,
    dataThinkingEnabled,
    chatSessionId,
    messages,
    awaited,
    busy,
    /** Whether no answer or session is being loaded, so that the user can change to another session. */
    idle: computed(() => !busy.value && !ask.busy),
    sendOrStop: () => (busy.value ? stop() : ask()),
    rate,
    openSession,
    newChat: () => show('', [], true),
    sessionDeleted: (id: string) => id === chatSessionId.value && show('', [], false),
  })
}
