import { expect, test } from 'vitest'
import type { ImMessage } from '../api'
import { messageSegments } from './segments'

const SPAN = '<span style="color:#386EF5;">@苏婉清 </span>'

test.each<[string, Partial<ImMessage>, string[]]>([
  [
    'a link ends at a break',
    { content: '见HTTP://a.example/b<br/>再见' },
    ['见', 'link HTTP://a.example/b', '\n再见'],
  ],
  [
    'a link ends at a Chinese sign',
    { content: '见https://a.example/?x=1，请看。' },
    ['见', 'link https://a.example/?x=1', '，请看。'],
  ],
  ['typed markup stays', { content: `${SPAN}&lt;` }, [`${SPAN}&lt;`]],
  ['only a mention has a node', { content: '好', msgExtData: { textNode: SPAN } }, ['好']],
  [
    'a mention is led by its first receiver, and its node is decoded once',
    {
      msgType: 'Transfer',
      content: '…',
      receiveUserList: [{ name: '何小满' }],
      msgExtData: { textNode: `${SPAN}1&lt;2\n&amp;lt;br&gt;<i>` },
    },
    ['mention @何小满 ', 'mention @苏婉清 ', '1<2\n&lt;br><i>'],
  ],
  [
    'a mention has one sign, whichever was typed',
    { msgType: 'Transfer', content: '…', msgExtData: { textNode: SPAN.replace('@', '＠') } },
    ['mention @苏婉清 '],
  ],
  [
    'a text that begins with its first receiver names them once',
    {
      msgType: 'Transfer',
      content: '…',
      receiveUserList: [{ name: '苏婉清' }],
      msgExtData: { textNode: `${SPAN}请看` },
    },
    ['mention @苏婉清 ', '请看'],
  ],
])('%s', (_, fields, expected) => {
  const segments = messageSegments({ id: '1', msgType: 'Text', ...fields })
  expect(segments.map(({ type, text }) => (type === 'text' ? text : `${type} ${text}`))).toEqual(expected)
})
