import dayjs from 'dayjs'
import type { StoredPatient } from '../patients'
import { seededRandom } from '../random'
import { diagnosis, drugCourse } from './clinical'
import { labSheet } from './labs'
import type { Draft } from './record'

/** The usual dose in mg of each drug, by kind of treatment. */
const DOSES: Record<string, Record<string, number>> = {
  化疗: {
    紫杉醇: 240,
    卡铂: 500,
    顺铂: 120,
    依托泊苷: 160,
    培美曲塞: 800,
    多西他赛: 120,
    奥沙利铂: 200,
    卡培他滨: 1500,
    替吉奥: 60,
  },
  靶向: { 奥希替尼: 80, 阿来替尼: 600, 曲妥珠单抗: 360, 哌柏西利: 125, 仑伐替尼: 8 },
  抗血管治疗: { 贝伐珠单抗: 500 },
  免疫: { 度伐利尤单抗: 1500, 信迪利单抗: 200 },
  内分泌治疗: { 他莫昔芬: 20, 来曲唑: 2.5 },
}

/** The few records of a patient without a written course: the diagnosis, two blood counts and the drugs. */
export function shortCourse({ id, sex, course, diagnosedAt, filingStatusDesc }: StoredPatient): Draft[] {
  if (filingStatusDesc !== '已建档') return []
  const random = seededRandom(`records of ${id}`)
  const days = dayjs().diff(diagnosedAt, 'day')
  const bloodCount = (day: number) => {
    const white = random.decimal(3.6, 8.8)
    const neutrophils = Number((white * 0.6).toFixed(1))
    return labSheet('血常规', day, [white, neutrophils, random.int(108, 146), random.int(130, 300)], sex)
  }
  const start = days - 10
  const treatments = Object.entries(DOSES).flatMap(([kind, doses]) => {
    const drugs = Object.entries(doses).filter(([name]) => course.drugs.includes(name))
    const end = kind === '化疗' && start > 90 ? start - 84 : undefined
    return drugs.length ? drugCourse(kind, [start, end], drugs) : []
  })
  return [
    diagnosis(days, [[course.disease, '首次诊断', course.tnm]]),
    bloodCount(days - 2),
    bloodCount(Math.floor(days / 4)),
    ...treatments,
  ]
}
