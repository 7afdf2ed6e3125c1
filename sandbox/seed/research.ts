import type { HistoryMessage, ResearchChatSession, ResearchMessage } from '@/features/research-assistant/api'
import { table } from '../world'
import { daysAgo, minutesAgo, timeText } from './dates'

export interface StoredSession extends ResearchChatSession {
  /** The questions and answers of this chat with the research assistant, oldest first. */
  messages: HistoryMessage[]
}

/** The research assistant's greeting. The app shows its last message first. */
export const WELCOME = [
  '可以这样问我：<br/>· EGFR 突变患者的皮疹与疗效有关吗？<br/>· 如何设计一项院外随访的真实世界研究？',
  '<b>您好，我是科研灵感助手。</b><br/>我可以结合您的患者数据，帮您寻找选题、梳理研究思路。',
].map((content): ResearchMessage => ({ type: 'Ai', msgType: 'Text', content }))

export const REASONING =
  '先明确研究对象和结局指标，再看随访数据能支持哪种设计。样本量有限，回顾性队列比前瞻性试验更可行；还要考虑分期、合并用药等混杂因素。'

export const ANSWER = `### 可以考虑的研究方向

1. **不良反应与疗效：**比较早期出现皮疹与未出现者的无进展生存期。
2. **随访依从性：**分析症状问卷的完成率与非计划就诊的关系。
3. **耐药后的治疗选择：**描述真实世界中的后线方案及其结局。

### 设计建议

| 要素 | 建议 |
| --- | --- |
| 类型 | 回顾性队列 |
| 主要终点 | 无进展生存期 |
| 统计 | Cox 回归 |

> 这是沙箱的示例回答，与所提的问题无关。`

const figure = (count: number) => `<span style="color:#386EF5">${count}</span>`

export const patientFigures = (lung: number, all: number) =>
  [`1. 肺癌患者数：${figure(lung)} 例\n`, `2. 在管患者总数：${figure(all)} 例\n`] as const

const PAST: [title: string, at: () => number, answer?: Partial<HistoryMessage>][] = [
  ['靶向治疗相关皮疹能否预测疗效', () => minutesAgo(1), { dataContent: patientFigures(12, 48).join('') }],
  ['老年肺癌患者的免疫治疗安全性', () => daysAgo(1, '20:10'), { content: '生成中' }],
  ['患者报告结局的量表怎么选', () => daysAgo(1, '08:30'), { isGiveLike: true }],
  ['回顾性研究的样本量估算', () => daysAgo(6)],
]

/** The doctor's chats with the research assistant, newest first. */
export const researchSessionsIn = table(() =>
  PAST.map(([title, at, answer], index): StoredSession => {
    const id = `research-${index + 1}`
    const messages = [
      { id: `${id}-question`, role: 'user', content: title },
      { id: `${id}-answer`, role: 'assistant', content: ANSWER, thinkingContent: REASONING, ...answer },
    ]
    return { id, title, userId: 'doctor', createTime: timeText(at()), messages }
  }),
)
