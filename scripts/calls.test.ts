import { expect, test } from 'vitest'
import { declaredCalls } from './calls.ts'

/** Calls whose name says "add" or "save", for example, but which are declared as another kind. Each has its reason. */
const EXCEPTIONS: Record<string, string> = {
  '/activityGiftConversion/create': 'each doctor has one answer',
  '/api/llm/chatMsg/createSession': 'nobody sees a session without a question',
  '/diagnose-record/batch-add': 'adds to a history in which one may stand twice',
  '/im-message/send': 'the outbox looks for its message before it goes again',
  '/management-plan/patient/node/remark/add': 'each doctor has one remark there',
  '/management-plan/patient/task/add-in-hospital-date': 'a task has one such day',
  '/management-plan/patient/task/resend': 'asks before a patient is reminded again',
  '/orvenaReplyTemplate/send': 'a suggestion is gone once it was sent',
  '/orvenaReplyTemplateTeam/add': 'ticks the teams of a template',
  '/patient/medical-record/addCheck': 'only asks',
  '/team/user/add': 'nobody is in a team twice',
}

test('a call does what its name says', () => {
  const misnamed = Object.entries(declaredCalls()).filter(([path, kind]) => {
    const name = path.split('/').at(-1) ?? ''
    return kind === 'Write'
      ? /add|create|send/i.test(name)
      : kind === 'Call' && /add|create|update|delete|remove|save|send|submit/i.test(name)
  })
  expect(misnamed.map(([path]) => path).sort()).toEqual(Object.keys(EXCEPTIONS))
})
