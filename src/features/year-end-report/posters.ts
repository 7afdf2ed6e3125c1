import { settings } from '@/platform/settings'
import type { PhysicianAnnualReport as Report } from './api'
import type { SceneName } from './scenes'

/** A line on a poster: plain words, and words that stand out. */
type Line = (string | { stress: string | number; orange?: boolean })[]

export interface Poster {
  scene: SceneName
  /** The eight digits of a date, above the lines. */
  digits?: string[]
  lines: Line[]
  services?: [label: string, count?: number][]
  /** The lines of the title with which the report honours the doctor. */
  award?: string[]
}

const stress = (value?: string | number) => ({ stress: value ?? '' })

const LONG_AWAY: Line[] = [
  ['您已经很久没有使用Tavio了，'],
  ['今年我们又有了不少新变化，'],
  ['期待您的关注哦！'],
]

const LOGIN_SCENES: Record<string, SceneName> = { 静谧的深夜: 'night', 朝气的清晨: 'dawn' }

function service(report: Report, who: string, span: '' | 'Annual'): Poster {
  const [taken, served] = [report[`transferAcceptCount${span}`], report[`patientCount${span}`]]
  const active = Number(taken) > 0 || Number(served) > 0
  const lines: Line[] = [
    [`${who}顺利接管了`, stress(taken), '位患者，'],
    ['累计为', stress(served), '位患者提供了服务，'],
  ]
  if (span) lines.unshift([active ? `今年，${who}不辞辛苦` : '今年'])
  const scene = span ? 'year' : 'care'
  if (!active) return { scene, lines: [...lines, ...LONG_AWAY] }
  return {
    scene,
    lines,
    services: [
      ['累计沟通', report[`imCommunicateCount${span}`]],
      ['发送问卷', report[`imQuestionnaireCount${span}`]],
      ['跟进管理计划', report[`managementPlanPatientCount${span}`]],
    ],
  }
}

const loginLine = (words: string, time?: string): Line[] =>
  time ? [[words, stress(`${time.slice(5, 7)}月${time.slice(8, 10)}日  ${time.slice(11, 16)}`)]] : []

function logins({ visitTimes, startTimeRange, earliestOpen, latestOpen }: Report, who: string): Poster {
  const scene = LOGIN_SCENES[startTimeRange ?? ''] ?? 'day'
  if (!(visitTimes || startTimeRange || earliestOpen || latestOpen)) {
    return { scene, lines: [['今年，您暂无登录足迹，'], ...LONG_AWAY] }
  }
  const lines = [
    [`今年，${who}共计登录Tavio`, stress(visitTimes), '次，'],
    ['最常登录在', stress(startTimeRange), '~'],
    ...loginLine('最早一次登录在', earliestOpen),
    ...loginLine('最晚一次登录在', latestOpen),
    [`诚挚的向${who}道一声辛苦了！`],
  ]
  return { scene, lines }
}

const research = ({ projectJoinCount, projectCaseCount }: Report, who: string): Line[] =>
  Number(projectJoinCount) > 0 || Number(projectCaseCount) > 0
    ? [
        ['患者管理之余，'],
        [`${who}还积极的投身临床科研~`],
        ['参与了', stress(projectJoinCount), '个真实世界项目研究，'],
        ['积累了', stress(projectCaseCount), '个临床数据'],
      ]
    : [
        ['您', { stress: '暂未参加任何科研项目，', orange: true }],
        ['今年我们又新增了一些研究项目，'],
        ['期待您的加入哦！'],
      ]

function awardLines(title: string) {
  if (title.length === 3) return [title]
  return [4, 5].includes(title.length) ? [title.slice(0, 2), title.slice(2)] : undefined
}

/** The nine posters of a report. The last is empty but for the page's button. */
export function postersOf(report: Report, isMySelf: boolean): Poster[] {
  const who = isMySelf ? '您' : `${report.name ?? ''}医生`
  return [
    { scene: 'cover', lines: [[stress('上滑开启属于我们的记忆')]] },
    {
      scene: 'hospital',
      lines: [
        [report.careSiteName || settings.reportHospital],
        [stress(report.name || '--'), report.positionName || '副主任医师'],
        [`Tavio与${who}相伴已有`, stress(report.daysJoin ?? 2), '天'],
        [`感恩${who}的点滴付出~`],
      ],
    },
    {
      scene: 'teams',
      digits: [...(report.registerTime || '2023-12-30').slice(0, 10).replaceAll('-', '')],
      lines: [
        [`${who}加入Tavio平台`],
        [`${who}总计加入了`, stress(report.teamCount ?? 0), '个团队，'],
        ['与', stress(report.teamDocCount ?? 0), '位医生共同守护患者的健康'],
      ],
    },
    service(report, who, ''),
    service(report, who, 'Annual'),
    logins(report, who),
    { scene: 'research', lines: research(report, who) },
    {
      scene: 'award',
      lines: [
        [`感谢${who}一直以来对Tavio的`],
        [`信任和支持，在${who}的呵护下，`],
        [`Tavio茁壮成长，与${who}`],
        ['携手同行，我们倍感荣幸。'],
        [`感谢${who}为患者的健康保驾护航，`],
        ['为他们点亮了照亮前行道路的心愿灯！'],
        [`${who}的年度称号——`],
      ],
      award: awardLines(report.serveTitle || '探星者'),
    },
    { scene: 'closing', lines: [] },
  ]
}

const LEAST_SWIPE_DOWN = 10

/** How many posters to move on after a finger went `down` pixels; -1 moves back. A tap counts as a swipe up. */
export function stepOf(down: number) {
  if (down <= 0) return 1
  return down > LEAST_SWIPE_DOWN ? -1 : 0
}
