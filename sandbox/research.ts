/*
 * Plays a research assistant that streams a scripted answer in small pieces and keeps the chat in
 * the user's session. A session must be created first; the streaming route then calls `answerTo`,
 * which stores the question with a placeholder answer and returns a generator of events. The route
 * writes these out as server-sent events. `writingIn` links the two sides: the generator goes on
 * only while its own answer is registered there, so `stopChat` can end it from another call.
 */
import { stream } from 'hono/streaming'
import type { AiStreamEvent, HistoryMessage, Question } from '@/features/research-assistant/api'
import { callsIn, contextOf } from './engine/api'
import { faultyAnswer } from './engine/faults'
import { timeText } from './seed/dates'
import { patientsIn, teamPatientOf } from './seed/patients'
import { ANSWER, patientFigures, REASONING, researchSessionsIn, WELCOME } from './seed/research'
import { defaultSeatOf } from './seed/teams'
import { control, requireRow, paged, serve, type Context } from './serve'
import { newId, removeRows, table } from './world'

const STREAM = '/api/llm/chatMsg/baseChat'
/**
 * `[^]` also matches line breaks, so no text is lost, and the `u` flag keeps characters such as
 * emoji whole. A text of 14 characters gives pieces of 6, 6 and 2.
 */
const PIECE = /[^]{1,6}/gu

const scriptIn = table(() => ({ answer: ANSWER, pause: 40 }))

/** The research assistant's answers that are being written, by chat session. Deleting an entry stops its answer. */
const writingIn = table(() => new Map<string, HistoryMessage>())

/**
 * Handlers look up sessions in this list, so another user's session is treated like one that
 * doesn't exist.
 */
const ownSessions = ({ world, user }: Context) =>
  researchSessionsIn(world).filter(({ userId }) => userId === user.id)

/** The part of a streamed answer that has figures on the patients of the doctor's default team. */
function dataEvents({ world, user }: Context): AiStreamEvent[] {
  // Undefined for a doctor without a default team.
  const teamId = defaultSeatOf(world, user.id)?.teamId
  const patients = patientsIn(world).filter(({ id }) => teamPatientOf(world, teamId, id))
  const lung = patients.filter(({ course }) => course.disease === '肺癌')
  const [first, second] = patientFigures(lung.length, patients.length)
  return [
    { type: 'data', title: '正在统计患者数据', iconType: 'one', content: first },
    { type: 'data', title: '数据详情', iconType: 'four', content: second },
  ]
}

/**
 * `match` gives null for a text without characters, which becomes an empty list.
 */
const piecesOf = (text: string, event: AiStreamEvent) =>
  (text.match(PIECE) ?? []).map((content) => ({ ...event, content }))

const textOf = (events: AiStreamEvent[], type: AiStreamEvent['type']) =>
  events.map((event) => (event.type === type ? event.content : '')).join('')

/** Stores a question to the research assistant, and gives the `data` of each event of its streamed answer. */
function answerTo({ query, chatSessionId, dataThinkingEnabled }: Question, context: Context) {
  const { world } = context
  const answer: HistoryMessage = {
    id: newId(world, 'research-message'),
    role: 'assistant',
    content: '生成中',
  }
  const question = { id: newId(world, 'research-message'), role: 'user', content: query }
  // Refuses an unknown session before anything is stored. The same `answer` object is kept in the
  // session and filled in later.
  requireRow(ownSessions(context), chatSessionId).messages.push(question, answer)
  // Replaces the entry of an answer still being written in this session, which ends that one.
  writingIn(world).set(chatSessionId, answer)

  const events = [
    ...(dataThinkingEnabled ? dataEvents(context) : []),
    ...piecesOf(REASONING, { type: 'think', title: '深度思考' }),
    ...piecesOf(scriptIn(world).answer, { type: 'text' }),
  ]
  // The code above runs at once, but this body runs only as the route reads it. A refusal
  // therefore comes before the stream starts.
  return (function* () {
    const sent: AiStreamEvent[] = []
    for (const event of events) {
      // Compares the object and not just its presence, as a newer question may have put another
      // answer there.
      if (writingIn(world).get(chatSessionId) !== answer) break
      sent.push(event)
      yield JSON.stringify(event)
    }
    // Stores just what was sent, also after a stop: an answer stopped after 4 text pieces keeps
    // its first 24 characters. The closing events below are sent in both cases.
    answer.dataContent = textOf(sent, 'data')
    answer.thinkingContent = textOf(sent, 'think')
    answer.content = textOf(sent, 'text')
    yield JSON.stringify({ type: 'meta', msgId: answer.id })
    yield '[DONE]'
  })()
}

export const research = serve(
  {
    '/api/llm/chatMsg/createSession': ({ query }, { world, user }) => {
      const id = newId(world, 'research')
      researchSessionsIn(world).unshift({
        id,
        title: query,
        userId: user.id,
        createTime: timeText(),
        messages: [],
      })
      return { data: { chatSessionId: id } }
    },

    '/api/llm/chatMsg/stopChat': ({ chatSessionId }, context) => {
      // The session is looked up first, so a user can stop only their own answers.
      writingIn(context.world).delete(requireRow(ownSessions(context), chatSessionId).id)
      return {}
    },

    '/api/llm/researchMessage/historyMessage': (body, context) =>
      paged(body, requireRow(ownSessions(context), body.query?.chatSessionId).messages.toReversed()),

    '/api/llm/researchMessage/giveLike': ({ isGiveLike, msgId }, context) => {
      const messages = ownSessions(context).flatMap((session) => session.messages)
      requireRow(messages, msgId).isGiveLike = isGiveLike
      return {}
    },

    '/api/llm/researchChatSession/sessionList': (body, context) =>
      paged(
        body,
        ownSessions(context).map(({ id, title, createTime, userId }) => ({ id, title, createTime, userId })),
      ),

    '/api/llm/researchChatSession/removeSession': ({ chatSessionId }, context) => {
      const session = requireRow(ownSessions(context), chatSessionId)
      removeRows(researchSessionsIn(context.world), (other) => other === session)
      return {}
    },
  },
  {
    title: '科研灵感',
    metaData: () => ({ AiChatWelcomeMsg: WELCOME }),
    controls: {
      scriptAnswers: control(
        '设定回答（Markdown，留空为示例）和每段之间的毫秒数',
        { answer: '', pause: 40 },
        ({ answer, pause }, world) => {
          // A new answer applies from the next question, but the pause is read for each event and
          // so affects a running stream too.
          Object.assign(scriptIn(world), { answer: answer || ANSWER, pause })
        },
      ),
    },
    routes: (app, world) =>
      app.post(STREAM, async (http) => {
        const question = await http.req.json<Question>()
        const context = contextOf(world, http)
        // This route is added outside the table of calls, so it logs the call itself. Logging
        // comes first, so calls that get a faulty answer are logged too.
        callsIn(world).push({
          path: STREAM,
          body: question,
          headers: http.req.header(),
          userId: context.user.id,
        })
        // Must come before `answerTo`, or a failed call would leave a question in the session.
        const faulty = await faultyAnswer(world, STREAM, http)
        if (faulty) return faulty

        const events = answerTo(question, context)
        http.header('Content-Type', 'text/event-stream')
        return stream(http, async (out) => {
          for (const data of events) {
            // Splits each event of the stream into two chunks, often within a character, as a real network does.
            const bytes = Buffer.from(`data: ${data}\n\n`)
            // An event that ends in `中"}` has four bytes after 中: the quote, the brace and two
            // line breaks. The cut at five bytes thus parts the last byte of 中 from its first two.
            await out.write(bytes.subarray(0, -5))
            // If the reader has gone, the loop goes on without pauses, so the generator still
            // reaches its end and stores the answer.
            if (!out.aborted) await out.sleep(scriptIn(world).pause)
            await out.write(bytes.subarray(-5))
          }
        })
      }),
  },
)
