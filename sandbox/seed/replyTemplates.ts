import type { ReplyTemplate } from '@/features/answers/api'
import { table } from '../world'
import { daysAgo, timeText } from './dates'
import { recording } from './documents'
import { cover } from './pictures'
import { TEAM } from './teams'

export interface StoredTemplate extends Omit<ReplyTemplate, 'isSticky' | 'categoryList'> {
  pinnedBy: string[]
}

/** The text of a seeded reply template, with the number of its topic among the owner's tags. */
type Line = [content: string, topic?: number]

const TEAM_LINES: Line[] = [
  ['收到，报告我看过了，目前病情稳定，请继续按原方案用药。', 1],
  ['请在下次复查前完成血常规、肝肾功能和肿瘤标志物检查，并把报告拍照上传。', 5],
  ['皮疹处请保持清洁、做好保湿和防晒，不要抓挠。\n如果出现破溃或范围扩大，请及时联系我们。', 2],
  ['腹泻期间请清淡饮食、多补水；每天超过四次请及时就诊。', 2],
  ['体温超过38.5℃请立即到就近医院急诊，并查血常规。', 2],
  ['靶向药请每天固定时间服用，漏服不要加倍补服。', 1],
  ['治疗期间请多吃鱼、蛋、奶等优质蛋白，少量多餐。', 3],
  ['术后可以从每天散步十分钟开始，以不感到疲劳为度。', 4],
  ['睡不好、心里紧张都很常见，可以随时和我们说。', 6],
  ['图片不太清楚，麻烦您重新拍一张完整的。'],
]

const PERSONAL_LINES: Line[] = [
  ['我每周二、周四上午出门诊，来之前请先预约。', 5],
  ['我正在手术，稍后回复您。'],
]

const PLATFORM_LINES: Line[] = [
  ['您好，请描述一下目前的症状、持续时间和正在使用的药物。'],
  ['线上沟通不能代替面诊，如有紧急情况请立即就医。'],
  ['祝您早日康复！'],
]

const SCALE_LINES: Line[] = [
  ['反馈已收到，目前症状较轻，请继续观察。'],
  ['症状较上次加重，建议本周来院复查。'],
]

export const replyTemplatesIn = table((world): StoredTemplate[] => {
  const texts = (lines: Line[], owner: Partial<StoredTemplate>) =>
    lines.map(([content, topic]) => ({
      ...owner,
      content,
      categoryIds: topic ? [`topic-${topic}-of-${owner.teamId ?? owner.createBy}`] : [],
    }))
  const team = { templateType: 'Team', teamId: TEAM.main, createBy: 'doctor' } as const
  const pictureUrl = [cover(world, '来院路线', 400, 400), cover(world, '复查流程', 400, 400)]
  const drafts: Partial<StoredTemplate>[] = [
    ...texts(TEAM_LINES.slice(0, 1), { ...team, pinnedBy: ['doctor'] }),
    {
      ...team,
      contentType: 'Voice',
      title: '化疗后注意事项',
      content: recording(world, 4),
      extData: { voiceLength: 4 },
    },
    { ...team, content: '来院复查请看这两张图。', extData: { pictureUrl } },
    ...texts(TEAM_LINES.slice(1), team),
    ...texts(TEAM_LINES.slice(0, 3), { ...team, teamId: TEAM.paid }),
    ...texts(SCALE_LINES, { ...team, templateFromType: 'Scale' }),
    ...texts(PERSONAL_LINES, { templateType: 'Personal', createBy: 'doctor' }),
    ...texts(PLATFORM_LINES, { templateType: 'Platform' }),
  ]
  return drafts.map((draft, index) => ({
    id: `reply-template-${index + 1}`,
    templateFromType: 'Normal',
    contentType: 'Text',
    title: '',
    useCount: 0,
    createTime: timeText(daysAgo(index + 1)),
    pinnedBy: [],
    ...draft,
  }))
})
