import type { ManagementPlan, NodeTimeUnit, PlanNode, PlanNodeTask, TaskType } from '@/features/plans/api'
import { newId, table, type World } from '../world'
import { daysAgo } from './dates'
import { recording } from './documents'
import { reportSheet } from './pictures'
import { TEAM } from './teams'

/** The seeded plans, all of the main team unless said otherwise. */
export const PLAN = {
  targeted: 'plan-targeted',
  /** A cyclic plan. */
  chemo: 'plan-chemo',
  surgery: 'plan-surgery',
  /** A plan that comes with a research project. */
  study: 'plan-study',
  paused: 'plan-paused',
  /** A plan that was never issued, so it can be deleted. */
  unused: 'plan-unused',
  /** A plan of the paid team. */
  breast: 'plan-breast',
  /** A plan of the digestive team, which shared it with the main team. */
  shared: 'plan-shared',
  /** Two plans of the data-management team. */
  dataRoutine: 'plan-data-routine',
  dataStudy: 'plan-data-study',
} as const

export const templateId = (subject: keyof typeof SCHEDULES) => `template-${subject}`

/** The forms and articles that the tasks of seeded plans send. */
export const PLAN_TARGETS = {
  nausea: ['Scale', 'form-nausea', '恶心症状评估'],
  rash: ['Scale', 'form-rash', '皮疹症状评估'],
  mood: ['CommonScale', 'form-anxiety', '焦虑自评量表（GAD-7）'],
  adherence: ['Questionnaire', 'form-medication', '服药情况问卷'],
  targeted: ['PatientEducation', 'article-targeted', '靶向药服用须知与常见不良反应'],
  chemo: ['PatientEducation', 'article-chemo', '化疗期间的饮食与感染预防'],
  surgery: ['PatientEducation', 'article-surgery', '术后康复锻炼指南'],
} as const

export interface StoredPlan extends ManagementPlan {
  planNodes: PlanNode[]
}

type Task = Omit<PlanNodeTask, 'id'>
type Step = [count: number, unit: NodeTimeUnit, ...tasks: Task[]]

function send(target: keyof typeof PLAN_TARGETS): Task {
  const [taskType, targetId, content] = PLAN_TARGETS[target]
  return { taskType, targetId, content }
}
const say = (content: string, taskType: TaskType = 'Remind'): Task => ({
  taskType,
  content,
  contentType: 'Text',
})
const upload = (what: string) => say(`请上传${what}，方便我了解您的情况。`, 'MedicalRecordReminder')
const comeBack: Task = { taskType: 'BackHospital', content: '请于近期回院找我复查，检查你目前的恢复情况' }

const skinCare = (world: World): Task => ({
  ...say('请每天固定时间服药，注意皮肤保湿和防晒。'),
  extData: {
    pictureUrl: [
      reportSheet(world, '皮肤护理要点', ['温水清洁，避免搔抓', '每日两次涂抹保湿霜', '外出做好防晒']),
    ],
  },
})

const spoken = (world: World, title: string): Task => ({
  taskType: 'Remind',
  contentType: 'Voice',
  title,
  content: recording(world, 5),
  extData: { voiceLength: 5 },
})

/** Gives an id to each node (day of a plan) that has none. A node keeps its id when it moves to another day. */
export const withNodeIds = (world: World, nodes: PlanNode[] = []) =>
  nodes.map((node) => ({ ...node, id: node.id ?? newId(world, 'node') }))

const SCHEDULES = {
  targeted: (world) => [
    ['肺癌靶向治疗随访计划', 'T4'],
    [0, 'Day', send('targeted'), skinCare(world)],
    [2, 'Week', send('rash')],
    [1, 'Month', send('adherence'), upload('血常规、肝肾功能和心电图')],
    [2, 'Month', comeBack, send('rash'), spoken(world, '复查前的注意事项')],
    [3, 'Month', send('mood')],
    [6, 'Month', comeBack, upload('胸部增强CT报告')],
  ],
  chemo: () => [
    ['化疗周期随访计划', 'T1_1'],
    [0, 'Day', send('chemo')],
    [3, 'Day', send('nausea')],
    [1, 'Week', upload('血常规'), say('体温超过38℃请立即就医。')],
    [2, 'Week', send('nausea')],
    [3, 'Week', comeBack],
  ],
  surgery: () => [
    ['肿瘤术后康复随访计划', 'OutHospital'],
    [0, 'Day', send('surgery')],
    [1, 'Week', send('nausea'), say('请保持切口干燥，出现红肿渗液及时联系我。')],
    [1, 'Month', comeBack, upload('术后病理报告')],
    [3, 'Month', send('mood')],
    [1, 'Year', comeBack],
  ],
  immune: () => [
    ['免疫治疗不良反应监测计划', 'T5_1'],
    [0, 'Day', say('出现气促、腹泻或皮疹加重，请第一时间告诉我。')],
    [3, 'Week', send('nausea'), upload('甲状腺功能和心肌酶')],
    [6, 'Week', comeBack],
    [3, 'Month', send('mood')],
  ],
  nutrition: () => [
    ['肿瘤患者营养管理计划', 'Confirmed'],
    [1, 'Week', say('请每周固定时间称一次体重并记录。')],
    [1, 'Month', send('mood'), upload('白蛋白和血常规')],
    [2, 'Year', comeBack],
  ],
} satisfies Record<string, (world: World) => [[name: string, baseline: string], ...Step[]]>

function planOf(
  world: World,
  id: string,
  subject: keyof typeof SCHEDULES,
  rest: Partial<StoredPlan>,
): StoredPlan {
  const [[planName, basicTimeType], ...steps] = SCHEDULES[subject](world)
  const planNodes = steps.map(([nodeTime, nodeTimeType, ...tasks], index) => ({
    id: `${id}-${index}`,
    nodeTime,
    nodeTimeType,
    planNodeTaskList: tasks.map((task, place) => ({ ...task, id: `${id}-${index}-${place}` })),
  }))
  return { id, planName, basicTimeType, planNodes, status: 'InProgress', ...rest }
}

export const plansIn = table((world): StoredPlan[] => {
  const template = (subject: keyof typeof SCHEDULES, rest?: Partial<StoredPlan>) =>
    planOf(world, templateId(subject), subject, { useType: 'Platform', ...rest })
  const plan = (id: string, subject: keyof typeof SCHEDULES, rest?: Partial<StoredPlan>) =>
    planOf(world, id, subject, { useType: 'Team', teamId: TEAM.main, ...rest })
  const certified = { codeType: 'KVRT', medicineName: '奥希替尼' }
  return [
    plan(PLAN.targeted, 'targeted', { ...certified, sourceId: templateId('targeted') }),
    plan(PLAN.chemo, 'chemo', { isCircle: 1, sourceId: templateId('chemo') }),
    plan(PLAN.surgery, 'surgery', { sourceId: templateId('surgery') }),
    plan(PLAN.study, 'targeted', { planName: '肺癌真实世界研究访视计划' }),
    plan(PLAN.paused, 'immune', { planName: '免疫维持治疗随访计划', status: 'Paused' }),
    plan(PLAN.unused, 'nutrition', { planName: '康复期体重管理计划', status: 'ToBeEnabled' }),
    plan(PLAN.dataRoutine, 'targeted', { planName: '常规资料收集计划', teamId: TEAM.dataManage }),
    plan(PLAN.dataStudy, 'targeted', { planName: '研究数据采集计划', teamId: TEAM.dataManage }),
    plan(PLAN.breast, 'surgery', { planName: '乳腺癌术后随访计划', teamId: TEAM.paid }),
    plan(PLAN.shared, 'chemo', { planName: '胃肠肿瘤化疗随访计划', teamId: TEAM.digestive }),
    template('targeted', certified),
    template('immune', { codeType: 'KVRT' }),
    template('chemo'),
    template('surgery'),
    template('nutrition'),
  ]
})

export interface PlanShare {
  planId: string
  /** The team with which the plan was shared. */
  teamId: string
  byUserId: string
  sharedAt: number
}

export const planSharesIn = table((): PlanShare[] => [
  { planId: PLAN.shared, teamId: TEAM.main, byUserId: 'colleague-7', sharedAt: daysAgo(2, '14:10') },
])
