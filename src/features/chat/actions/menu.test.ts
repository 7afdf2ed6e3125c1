import { expect, test, vi } from 'vitest'
import type { ImMessage } from '../api'
import { menuOf } from './menu'

vi.mock('@/common/server/session', () => ({ getUserId: () => 'me' }))
vi.setSystemTime(0)

type Fields = Omit<ImMessage, 'id'>
const own = (minutes: number, rest?: Fields): Fields => ({
  msgType: 'Text',
  senderUserId: 'me',
  senderRole: 'Doctor',
  createTimestamps: -minutes * 60_000,
  ...rest,
})

test.each<[Fields, string]>([
  [own(4), '复制 引用 撤回 存为模板'],
  [own(5), '复制 引用 存为模板'],
  [own(7, { patientReadStatus: 'Unread' }), '复制 引用 撤回 存为模板'],
  [own(10, { patientReadStatus: 'Unread' }), '复制 引用 存为模板'],
  [own(0, { senderUserId: 'colleague', msgExtData: { pictureUrl: ['a'] } }), '复制 存为模板'],
  [own(0, { msgType: 'Voice' }), '转文字 撤回 存为模板'],
  [own(0, { msgType: 'Transfer' }), '引用'],
  [own(0, { msgType: 'PrescriptionAuditPass' }), '引用'],
  [own(0, { msgType: 'PrescriptionAdd' }), ''],
  [{ msgType: 'Voice', senderRole: 'User' }, '记录AE 转文字'],
  [{ msgType: 'Picture', senderRole: 'User', notProcessed: true }, '引用 记录AE 不处理'],
])('the menu of %j is %j', (fields, labels) => {
  const message = { id: '1', content: '内容', ...fields }
  expect(menuOf(message, { translated: false, mayExtract: true, mayAnswer: true }).join(' ')).toBe(labels)
})
