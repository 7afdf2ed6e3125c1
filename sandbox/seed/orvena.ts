import type { OrvenaReplyTemplate, TemplateState } from '@/features/orvena/api'
import { table } from '../world'
import { recording } from './documents'
import { cover } from './pictures'
import { TEAM } from './teams'

export interface OrvenaTemplate extends Omit<OrvenaReplyTemplate, 'userCunt'> {
  createBy: string
  /** The use of the template in each team that it was ever enabled for. */
  uses: { teamId: string; selected: boolean; count: number }[]
}

const text = (content: string, pictureUrl: string[] = []) => ({
  contentType: 'Text',
  content,
  extData: { pictureUrl, voiceLength: 0, text: '' },
})

/** The seeded reply templates of the assistant Orvena, newest first. */
export const orvenaTemplatesIn = table((world) => {
  const voice = (voiceLength: number, text: string) => ({
    contentType: 'Voice',
    content: recording(world, voiceLength),
    extData: { pictureUrl: [], voiceLength, text },
  })
  const rows: [TemplateState, question: string, answer: Partial<OrvenaReplyTemplate>][] = [
    [
      'Enable',
      '吃靶向药后脸上起疹子怎么办',
      text('请做好保湿和防晒，不要抓挠，也不要自行停药。出现破溃请拍照发给我。', [
        cover(world, '皮肤护理要点', 400, 400),
      ]),
    ],
    ['Pending', '', text('靶向药请每天固定时间服用，漏服不要加倍补服。')],
    ['Enable', '化疗后白细胞低要注意什么', voice(6, '少去人多的地方，每天量体温，三天后复查血常规。')],
    ['Pending', '治疗期间可以打疫苗吗', text('化疗期间不建议接种活疫苗；灭活疫苗请在复诊时和我们商量时间。')],
    ['Disable', '门诊时间是哪几天', text('每周二、周四上午，来之前请先预约。')],
    ['Pending', '手脚发麻正常吗', voice(4, '')],
    ['Enable', '输液港多久维护一次', text('治疗间歇期每四周到医院冲管一次。')],
    ['Pending', '口腔溃疡怎么缓解', text('饭后用淡盐水漱口，避免过烫和辛辣食物。')],
    ['Pending', '增强CT前需要空腹吗', text('检查前请禁食四小时，可以少量饮水。')],
    ['Disable', '可以同时吃中药吗', text('部分中药会影响疗效，请先把药方拍给我们看。')],
    ['Pending', '没有胃口怎么办', text('少量多餐，优先吃鱼、蛋、奶；体重持续下降请告诉我们。')],
    ['Pending', '术后多久可以运动', text('可以从每天散步十分钟开始，以不感到疲劳为度。')],
  ]
  return rows.map(([isValid, title, answer], index): OrvenaTemplate => ({
    id: `orvena-${index + 1}`,
    createBy: 'doctor',
    templateType: 'Personal',
    templateFromType: 'Normal',
    isValid,
    title,
    ...answer,
    uses:
      isValid === 'Pending'
        ? []
        : [
            { teamId: TEAM.main, selected: true, count: 14 - index },
            { teamId: TEAM.digestive, selected: index > 0, count: 2 },
          ],
  }))
})
