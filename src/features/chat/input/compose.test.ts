import { expect, test } from 'vitest'
import type { ImMessage } from '../api'
import { getReferenceText, reminderMessage, textMessage } from './compose'

const short = { value: 'a', name: '王明' }
const long = { value: 'b', name: '王明华' }
const namesake = { value: 'c', name: '王明' }
const span = (name: string) => `<span style="color:#386EF5;">@${name} </span>`

test.each([
  ['the longer name first', '@王明华好', [short, long], [], ['b']],
  ['each once, as they occur', '@王明华@王明@王明华', [short, long], [], ['b', 'a']],
  ['the namesake who was picked', '@王明', [short, namesake], [namesake], ['c']],
  ['all namesakes when none was picked', '@王明', [short, namesake], [], ['a', 'c']],
  ['whoever stands behind a full-width sign', '＠王明华好', [short, long], [], ['b']],
  ['nobody who has left, nor a namesake', '@王明', [namesake], [short], null],
  ['nobody for a stranger or an empty name', '@李四', [short, { value: 'd', name: '' }], [], null],
])('a text notifies %s', (_, text, colleagues, picked, receivers) => {
  expect(textMessage(text, colleagues, picked)).toMatchObject({
    msgType: receivers ? 'Transfer' : 'Text',
    receiveUserId: receivers,
  })
})

test('only the mentions are markup', () => {
  expect(textMessage('<b>&\n﹫王明😀', [short])).toMatchObject({
    content: '<b>&<br/>@王明😀',
    msgExtData: { textNode: `&lt;b&gt;&amp;\n${span('王明')}😀` },
  })
  expect(reminderMessage([short], '<3')).toMatchObject({
    content: '@王明 <3',
    msgExtData: { textNode: '<span data-id="a" style="color:#386EF5;">@王明 </span> &lt;3' },
  })
})

test.each<[Omit<ImMessage, 'id'>, string]>([
  [{ msgType: 'Picture', msgDesc: '一<br/>二' }, '一\n二'],
  [{ msgType: 'Picture', content: 'https://a/b.png' }, '[图片]'],
  [{ msgType: 'Scale', senderRole: 'User', content: '疼痛' }, '[症状反馈]疼痛'],
  [{ msgType: 'Scale', senderRole: 'Doctor', content: '疼痛' }, '[量表]疼痛'],
  [{ msgType: 'File', msgDesc: '文件', msgExtData: { name: 'CT.pdf' } }, '[文件]CT.pdf'],
  [{ msgType: 'Text', content: '一</br>二' }, '一 二'],
])('%j is quoted as %j', (message, text) => {
  expect(getReferenceText({ id: '1', ...message })).toBe(text)
})
