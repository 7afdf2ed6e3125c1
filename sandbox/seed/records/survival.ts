import type { World } from '../../world'
import { dateText, daysAgo } from '../dates'
import { PATIENT } from '../patients'
import { certificate } from '../pictures'
import { field, heading } from './nodes'
import { draft, recordsOf } from './record'

const TITLES = [
  ...['生存状态', '死亡日期', '死亡原因', '是否与病程进展相关', '是否与治疗相关'],
  ...['信息提供人', '获知渠道', '随访日期'],
]

const day = (days: number) => dateText(daysAgo(days))

function followUp(days: number, answers: Partial<Record<string, string>>, pictures: string[] = []) {
  const values: typeof answers = { ...answers, 随访日期: day(days) }
  const fields = TITLES.map((title) => field(title, values[title] ?? null))
  const root = heading('死亡记录', ...fields, { ...field('上传图片', pictures), controlType: 'Picture' })
  return draft('DeathCertificate', days, root, { diagnosisTime: answers.死亡日期 })
}

const alive = (days: number) => followUp(days, { 生存状态: '生存中' })

export function survivalRecords(world: World) {
  const death = {
    生存状态: '已死亡',
    死亡日期: day(32),
    死亡原因: '肿瘤脑转移，呼吸循环衰竭',
    是否与病程进展相关: '是',
    是否与治疗相关: '否',
    信息提供人: '儿子',
    获知渠道: '电话',
  }
  const paper = certificate(world, '死亡医学证明', ['姓名：秦苍术', `死亡日期：${death.死亡日期}`])
  return [
    ...recordsOf(PATIENT.lung, [alive(35)]),
    ...recordsOf(PATIENT.dead, [alive(70), followUp(25, death, [paper])]),
  ]
}
