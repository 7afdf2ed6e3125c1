import { expect, test } from 'vitest'
import type { AiStreamEvent, ResearchMessage } from './api'
import { mergerInto, messageFrom } from './conversation'
import { renderMarkdown, settledLength } from './markdown'

const counted = (count: number) => `1. 肺癌患者数：<span style="color:#386EF5">${count}</span>\n`
const warnings = ({ dataContent = '' }: ResearchMessage) => dataContent.split('不足 30 例').length - 1

function merged(events: (AiStreamEvent | string)[]) {
  const answer: ResearchMessage = {}
  events
    .map((event) => (typeof event === 'string' ? event : JSON.stringify(event)))
    .forEach(mergerInto(answer))
  return answer
}

test.each<[number, AiStreamEvent[], number]>([
  [12, [], 0],
  [12, [{ title: '数据详情' }], 1],
  [29, [{ title: '数据详情' }, { iconType: 'four' }], 2],
  [30, [{ title: '数据详情' }], 0],
  [0, [{ title: '数据详情' }], 0],
])('%i patients, then %j: %i warnings', (count, later, expected) => {
  const events = [{ content: counted(count) }, ...later].map((event) => ({ ...event, type: 'data' as const }))
  expect(warnings(merged(events))).toBe(expected)
})

test('a broken piece of a stream changes nothing in the answer', () => {
  const answer = merged([{ type: 'text', content: '甲' }, '{"type":', { type: 'text' }])
  expect(answer).toEqual({ contentHistory: '甲', loadingType: 'text' })
})

test('the data and the reasoning keep their titles when a later piece has none', () => {
  const titled = merged([
    { type: 'data', title: '数据' },
    '{"type":"data","title":null}',
    { type: 'think', title: '思考中' },
    { type: 'think' },
  ])
  expect(titled).toMatchObject({ dataTitle: '数据', thinkTitle: '思考中' })
})

test('a past answer warns once, and has no text while it is being written', () => {
  const answer = messageFrom({ id: '1', content: '生成中', dataContent: counted(12) })
  expect([warnings(answer), answer.contentHistory]).toEqual([1, ''])
})

test('Markdown drawn piece by piece equals the whole', () => {
  const whole =
    '## 方向\n\n**注意：**血压\n\n1. 甲\n\n2. 乙\n\n```\n一\n\n二\n```\n\n|a|b|\n|-|-|\n|1|2|\n\n标题\n---\n\n完'
  let html = ''
  let rest = ''
  for (const letter of whole) {
    rest += letter
    const length = settledLength(rest)
    html += renderMarkdown(rest.slice(0, length))
    rest = rest.slice(length)
  }
  expect(html + renderMarkdown(rest)).toBe(renderMarkdown(whole))
  expect(html).toContain('<strong>注意：</strong>血压')
})

test.each([
  ['每次0.5*2*3片', '<p>每次0.5*2*3片</p>\n'],
  ['Child-Pugh (C)，方案(R)', '<p>Child-Pugh (C)，方案(R)</p>\n'],
  ['- >65岁\n- >ULN', '<ul>\n<li>>65岁</li>\n<li>>ULN</li>\n</ul>\n'],
  ['> 指南 *重点*', '<blockquote>\n<p>指南 <em>重点</em></p>\n</blockquote>\n'],
])('%j keeps its signs', (source, html) => {
  expect(renderMarkdown(source)).toBe(html)
})
