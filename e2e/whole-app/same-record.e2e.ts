import type { Locator } from '@playwright/test'
import type { ParseNode } from '@/features/records/api'
import { withQuery } from '@/runtime/address'
import { adverseEventsIn } from '../../sandbox/seed/adverseEvents'
import { ARTICLE, articlesIn } from '../../sandbox/seed/articles'
import { CONSULTATION, consultationsIn } from '../../sandbox/seed/consultations'
import { olderRecordsIn } from '../../sandbox/seed/doctors'
import { inquiriesIn, INQUIRY } from '../../sandbox/seed/inquiries'
import { issuedPlanId, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { MEETING, meetingsIn } from '../../sandbox/seed/meetings'
import { orvenaTemplatesIn } from '../../sandbox/seed/orvena'
import { groupId } from '../../sandbox/seed/patientGroups'
import { PATIENT, teamPatientId, teamPatientOf } from '../../sandbox/seed/patients'
import { PLAN, plansIn } from '../../sandbox/seed/plans'
import { prescriptionsIn } from '../../sandbox/seed/prescriptions'
import { recordsIn } from '../../sandbox/seed/records'
import { EVALUATION } from '../../sandbox/seed/records/evaluations'
import { replyTemplatesIn } from '../../sandbox/seed/replyTemplates'
import { membersOf, TEAM, teamsIn, memberId, memberOf } from '../../sandbox/seed/teams'
import { userOf } from '../../sandbox/seed/users'
import { normalRangeOf, SETTING, warningSettingsIn } from '../../sandbox/seed/warnings'
import { requireRow } from '../../sandbox/serve'
import { removeRows, type World } from '../../sandbox/world'
import { backgroundBriefly, type App } from '../support/app'
import { answer, pickFromMenu, tap } from '../support/buttons'
import { openChat } from '../support/chat'
import { field } from '../support/fields'
import { chooseFiles, numbered, numbersOf } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { secondPhone } from '../support/phones'
import { sign } from '../support/signing'
import { turnWheel } from '../support/wheels'

interface Case {
  record: string
  address: string
  /** Opens the form from that page. */
  begin?: (screen: Locator) => Promise<unknown>
  /** The change that each phone makes. */
  changes: [(screen: Locator) => Promise<unknown>, (screen: Locator) => Promise<unknown>]
  save?: string
  /** The button to confirm the question that comes after saving. */
  confirm?: string
  /** Waits until the server has the change, if no toast says so. */
  arrives?: (phone: App) => Promise<unknown>
  stored: (world: World) => unknown
  /** The content of the record after both phones have saved. */
  both: Record<string, unknown> | unknown[]
}

const choose = async (screen: Locator, row: string, option: string) => {
  await tap(screen, new RegExp(`^${row}`))
  await screen.getByRole('dialog').getByText(option, { exact: true }).click()
}

/** The answers in a patient's latest record of that kind, by their titles. */
function answersIn(world: World, patientId: string, kind: string) {
  const record = recordsIn(world).findLast(
    (each) => each.patientId === patientId && each.patientMedicalType === kind,
  )
  const [root] = JSON.parse(record?.parseResult ?? '[]') as ParseNode[]
  return Object.fromEntries((root?.children ?? []).map(({ title, value }) => [title, value]))
}

const EVALUATION_EDITOR = `/pages/patient/evaluation-edit?type=edit&id=${EVALUATION.lungLatest}&teamId=${TEAM.main}`

/** The conclusions on the target lesions, on the other lesions and overall. */
const conclusionsIn = (world: World) =>
  [
    ...(requireRow(recordsIn(world), EVALUATION.lungLatest).parseResult ?? '').matchAll(
      /"value":"([^"]*\([A-Z]{2,3}\))"/g,
    ),
  ].map(([, conclusion]) => conclusion)

/** Adds a node with a task to a plan, so many days after the baseline. */
async function addVisit(screen: Locator, days: string) {
  const sheet = screen.getByRole('dialog')
  await tap(screen, '添加节点')
  await tap(sheet, days)
  await tap(sheet, '完成')
  await tap(screen.locator(`#taskDay${days}`), '添加任务')
  await sheet.getByText('回院提醒').click()
}
const visitsOn = (...days: number[]): unknown =>
  expect.arrayContaining(
    days.map((nodeTime): unknown => expect.objectContaining({ nodeTime, nodeTimeType: 'Day' })),
  )

const markDoctor = (at: number) => (screen: Locator) => screen.getByRole('checkbox').nth(at).click()

const CASES: Case[] = [
  {
    record: '生存状态',
    address: `/pages/patient/detail?patientId=${PATIENT.dead}&teamId=${TEAM.main}`,
    async begin(screen) {
      await screen.getByRole('tab', { name: '生存状态' }).click()
      await tap(screen, /已死亡/)
    },
    changes: [
      (screen) => screen.getByLabel('死亡原因').fill('肺炎'),
      (screen) => choose(screen, '获知渠道', '短信'),
    ],
    save: '确定',
    stored: (world) => answersIn(world, PATIENT.dead, 'DeathCertificate'),
    both: { 死亡原因: '肺炎', 获知渠道: '短信' },
  },
  {
    record: '疗效评价',
    address: EVALUATION_EDITOR,
    changes: [
      (screen) => tap(screen.getByRole('region', { name: '非靶病灶评估' }), '完全缓解(CR)'),
      (screen) => tap(screen.getByRole('region', { name: '靶病灶评估', exact: true }), '疾病稳定(SD)'),
    ],
    save: '确定',
    stored: (world) => ({ conclusions: conclusionsIn(world) }),
    both: { conclusions: ['疾病稳定(SD)', '完全缓解(CR)', '疾病稳定(SD)'] },
  },
  {
    record: '自定义预警',
    address: withQuery('/pages/patient/warning/edit', { info: { id: SETTING.platelets, edit: true } }),
    changes: [
      (screen) => screen.getByLabel('自定义范围下限').fill('150'),
      (screen) => screen.getByLabel('自定义范围上限').fill('400'),
    ],
    stored: (world) => normalRangeOf(requireRow(warningSettingsIn(world), SETTING.platelets)),
    both: { minNormalValue: '150', maxNormalValue: '400' },
  },
  {
    record: '患者分组',
    address: withQuery('/pages/patient/manage/group/group', {
      source: 'setting',
      patientId: PATIENT.bowel,
      teamPatientId: teamPatientId(PATIENT.bowel, TEAM.main),
      teamId: TEAM.main,
    }),
    changes: [
      (screen) => screen.getByRole('checkbox', { name: '化疗中' }).click(),
      (screen) => screen.getByRole('checkbox', { name: '安宁疗护' }).click(),
    ],
    save: '确定',
    stored: (world) => {
      const { groupIds = [] } = teamPatientOf(world, TEAM.main, PATIENT.bowel) ?? {}
      const has = (group: Parameters<typeof groupId>[0]) => groupIds.includes(groupId(group, TEAM.main))
      return { chemo: has('chemo'), palliative: has('palliative') }
    },
    both: { chemo: false, palliative: true },
  },
  {
    record: '患者概览',
    address: `/pages/patient/overview-settings?teamId=${TEAM.main}`,
    changes: [(screen) => tap(screen, '诊断'), (screen) => tap(screen, '检查')],
    save: '确定',
    stored: (world) => {
      const { generalTypes = [] } = requireRow(teamsIn(world), TEAM.main)
      return { diagnoses: generalTypes.includes('Diagnose'), tests: generalTypes.includes('Inspect') }
    },
    both: { diagnoses: false, tests: false },
  },
  {
    record: '个人资料',
    address: '/pages/user/personal',
    begin: (screen) => pickFromMenu(screen, '更多', '编辑'),
    changes: [
      (screen) => screen.getByLabel('我的简介').fill('从医二十年'),
      (screen) => screen.getByLabel('擅长领域').fill('肺癌'),
    ],
    stored: (world) => userOf(world, 'doctor').physician,
    both: { intro: '从医二十年', specialty: '肺癌' },
  },
  {
    record: '患者的管理计划',
    address: `/pages/patient/management/edit?id=${issuedPlanId(PLAN.targeted, PATIENT.lung)}`,
    changes: [(screen) => addVisit(screen, '1'), (screen) => addVisit(screen, '2')],
    // Both days are in the past, so the app asks first.
    confirm: '确定',
    stored: (world) => requireRow(issuedPlansIn(world), issuedPlanId(PLAN.targeted, PATIENT.lung)),
    both: { nodes: visitsOn(1, 2) },
  },
  {
    record: '团队的管理计划',
    address: `/pages/management-plan/edit?id=${PLAN.targeted}`,
    changes: [
      (screen) => addVisit(screen, '1'),
      (screen) => screen.getByLabel('管理计划名称').fill('靶向随访'),
    ],
    confirm: '确认同步',
    stored: (world) => ({
      ...requireRow(plansIn(world), PLAN.targeted),
      ofPatient: requireRow(issuedPlansIn(world), issuedPlanId(PLAN.targeted, PATIENT.lung)).nodes,
    }),
    both: { planName: '靶向随访', planNodes: visitsOn(1), ofPatient: visitsOn(1) },
  },
  {
    record: '患教文章',
    address: `/pages/article/teaching-edit?type=edit&id=${ARTICLE.chemo}`,
    changes: [
      (screen) => screen.getByRole('textbox', { name: '正文' }).fill('每天饮水两升'),
      (screen) => screen.getByRole('textbox', { name: '标题' }).fill('化疗须知'),
    ],
    save: '提交',
    stored: (world) => requireRow(articlesIn(world), ARTICLE.chemo),
    both: { title: '化疗须知', content: '<p>每天饮水两升</p>' },
  },
  {
    record: '快捷回复模板',
    address: '/pages/reply-template/editTemplate?type=edit&id=reply-template-1',
    changes: [
      (screen) => screen.getByRole('textbox', { name: '内容' }).fill('每日一次，每次一粒'),
      async (screen) => {
        await tap(screen, /^标签/)
        await tap(screen, '心理支持')
        await tap(screen, '完成')
      },
    ],
    save: '确定',
    stored: (world) => requireRow(replyTemplatesIn(world), 'reply-template-1'),
    both: { content: '每日一次，每次一粒', categoryIds: [expect.any(String), expect.any(String)] },
  },
  {
    record: '快捷回复模板的图文',
    address: '/pages/reply-template/editTemplate?type=edit&id=reply-template-1',
    changes: [
      (screen) => screen.getByRole('textbox', { name: '内容' }).fill('每日一次，每次一粒'),
      (screen) => chooseFiles(screen.page(), () => tap(screen, '上传图片')),
    ],
    save: '确定',
    stored: (world) => requireRow(replyTemplatesIn(world), 'reply-template-1'),
    both: { content: '每日一次，每次一粒', extData: { pictureUrl: [expect.any(String)] } },
  },
  {
    record: 'Orvena模板',
    address: '/pages/user/orvena/template/index?id=orvena-1',
    changes: [
      (screen) => screen.getByRole('textbox', { name: '内容' }).fill('每日一次，每次一粒'),
      (screen) => screen.getByLabel('问题描述').fill('怎么吃药'),
    ],
    stored: (world) => requireRow(orvenaTemplatesIn(world), 'orvena-1'),
    both: { content: '每日一次，每次一粒', title: '怎么吃药' },
  },
  {
    record: '患者的主管医生',
    address: `/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.lung}`,
    begin: (screen) => tap(screen, '变更'),
    changes: [markDoctor(2), markDoctor(3)],
    save: '确定',
    stored: (world) => teamPatientOf(world, TEAM.main, PATIENT.lung)?.supervisorUserIds,
    both: ['doctor', 'colleague-5', 'nurse'],
  },
  {
    record: '不良事件',
    address: `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`,
    changes: [
      (screen) => choose(screen, 'CTCAE等级', '4级'),
      (screen) => choose(screen, '不良事件转归', '持续'),
    ],
    save: '提交',
    stored: (world) => requireRow(adverseEventsIn(world), 'ae-lung-vomiting'),
    both: { ctcaeLevel: 'Four', aeOutcome: 'Ongoing' },
  },
  {
    record: 'MDT会诊报告',
    address: `/pages/order/diagnosticReport?tradeId=${CONSULTATION.opinions}&fillInType=ReportToBeFilled&currentIsTeamAdmin=1`,
    changes: [
      (screen) => screen.getByLabel('当前诊断').fill('右肺腺癌，骨转移'),
      (screen) => screen.getByLabel('会诊诊断总结').fill('寡进展'),
    ],
    stored: (world) => requireRow(consultationsIn(world), CONSULTATION.opinions).report,
    both: { diagnosis: '右肺腺癌，骨转移', consultationDiagnosis: '寡进展' },
  },
  {
    record: '门诊病历',
    address: `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`,
    changes: [
      (screen) => field(screen, '过敏史').fill('青霉素过敏'),
      (screen) => field(screen, '治疗意见').fill('停用洛哌丁胺'),
    ],
    save: '无需开处方，直接结束问诊',
    confirm: '仍然结束问诊',
    arrives: (phone) => phone.expectRoute('pages/signView'),
    stored: (world) => requireRow(inquiriesIn(world), INQUIRY.refused).advice,
    both: { allergicHistory: '青霉素过敏', dispose: '停用洛哌丁胺' },
  },
  {
    record: '会议',
    address: `/pages/medical/medical-initiate?id=${MEETING.planned}`,
    changes: [
      (screen) => tap(screen, '移除苏婉清'),
      (screen) => screen.getByLabel('会议备注').fill('请带影像资料'),
    ],
    save: '提交',
    stored: (world) => {
      const { members, remark } = requireRow(meetingsIn(world), MEETING.planned)
      return {
        remark,
        hasMember: members.some(({ userId, status }) => userId === 'member' && status !== 'Remove'),
      }
    },
    both: { remark: '请带影像资料', hasMember: false },
  },
  {
    record: '成员权限',
    address: `/pages/team/team-user-permission?teamId=${TEAM.main}&teamUserId=${memberId('member', TEAM.main)}&source=member`,
    changes: [
      (screen) => screen.getByRole('switch', { name: '添加患者' }).click(),
      (screen) => screen.getByRole('switch', { name: '自定义回复' }).click(),
    ],
    stored: (world) => memberOf(world, TEAM.main, 'member'),
    both: { permissions: ['InvitePatient', 'CustomReply', 'AddPatient'] },
  },
  {
    record: '团队欢迎语',
    address: `/pages/team/welcome?teamId=${TEAM.main}`,
    changes: [
      (screen) => screen.getByLabel('欢迎语').fill('您好，欢迎加入'),
      (screen) => chooseFiles(screen.page(), () => tap(screen, '上传图片')),
    ],
    stored: (world) => requireRow(teamsIn(world), TEAM.main).welcomeConfigObj,
    both: { message: '您好，欢迎加入', pictureUrls: [expect.any(String)] },
  },
  {
    record: '接诊时段',
    address: '/pages/user/onlineReceive',
    begin: (screen) => tap(screen, '我知道了'),
    changes: [
      async (screen) => {
        await choose(screen, '接诊日期', '每天')
        await tap(screen, '完成')
      },
      async (screen) => {
        await tap(screen, /^接诊时间/)
        await turnWheel(screen, 0, '10时')
        await tap(screen, '完成')
      },
    ],
    arrives: ({ page }) => expect(page.getByRole('dialog')).toContainText('个人问诊设置完毕'),
    stored: (world) => requireRow(teamsIn(world), TEAM.personal),
    both: { receptionPeriodTime: expect.stringContaining('每天 10:00~18:00') },
  },
  {
    record: '团队向导的欢迎语',
    address: `/pages/team/create-team?teamId=${TEAM.main}&step=2`,
    changes: [
      async (screen) => {
        await screen.getByLabel('设置欢迎语').fill('您好，欢迎加入')
        await tap(screen, '成员设置')
      },
      async (screen) => {
        await chooseFiles(screen.page(), () => tap(screen, '上传图片'))
        await tap(screen, '成员设置')
      },
    ],
    arrives: (phone) => phone.expectRoute('pages/team/create-team-success'),
    stored: (world) => requireRow(teamsIn(world), TEAM.main).welcomeConfigObj,
    both: { message: '您好，欢迎加入', pictureUrls: [expect.any(String)] },
  },
]

test.describe('two phones at one record keep each other’s changes', () => {
  for (const { record, address, begin, changes, save = '保存', confirm, arrives, stored, both } of CASES)
    test(record, async ({ app, browser, sandbox }) => {
      const other = await secondPhone(browser, sandbox)
      const phones = [other, app]
      for (const phone of phones) {
        await phone.open(address, { storage: { 'search_im_step1-guide': 'true' } })
        await begin?.(phone.screen)
      }
      for (const [at, phone] of phones.entries()) {
        await changes[at]?.(phone.screen)
        await tap(phone.screen, save)
        if (confirm) await answer(phone, confirm)
        await (arrives ? arrives(phone) : phone.expectToast('成功'))
      }
      expect(stored(sandbox.world)).toMatchObject(both)
    })
})

test('whoever gives all patients other supervisors reads and keeps those whom a colleague has just chosen', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const other = await secondPhone(browser, sandbox)
  for (const phone of [other, app]) await phone.open(`/pages/team/doctor?teamId=${TEAM.main}`)
  for (const place of [1, 2]) await markDoctor(place)(other.screen)
  await tap(other.screen, '保存')
  await answer(other, '仅对后续加入团队的患者生效')
  await other.expectToast('成功')

  await markDoctor(3)(screen)
  await tap(screen, '保存')
  await answer(app, '变更团队内所有患者的主管医生')
  await expect(page.getByRole('dialog').last()).toContainText('合并后为“林知远、韩立秋、何小满”')
  await answer(app, '确定保存')
  await app.expectToast('成功')
  const marks = membersOf(sandbox.world, TEAM.main).map(({ isSupervisor }) => isSupervisor)
  expect(marks).toEqual([true, false, true, true])
})

interface Choice {
  /** The name of the choice, which takes several fields. */
  choice: string
  address: string
  choose: (app: App) => Promise<unknown>
  save?: string
  stored: (world: World) => object
  /** The choice as it was, unless that of the sandbox will do. */
  before?: object
  /** What a colleague has chosen meanwhile. */
  theirs: object
  own: Record<string, unknown>
}

const CHOICES: Choice[] = [
  {
    choice: '默认主管医生',
    address: `/pages/team/create-team?teamId=${TEAM.main}&step=3`,
    async choose(app) {
      await tap(app.screen.getByRole('group', { name: '默认主管医生' }), '林知远、苏婉清')
      await markDoctor(2)(app.screen)
      await tap(app.screen, '保存')
      await answer(app, '仅对后续加入团队的患者生效')
    },
    stored: (world) => requireRow(teamsIn(world), TEAM.main),
    theirs: { isAllMemberSupervisor: true },
    own: { isAllMemberSupervisor: false },
  },
  {
    choice: '限免设置',
    address: `/pages/team/create-team?teamId=${TEAM.paid}`,
    async choose({ screen }) {
      await tap(screen, /^限免条数/)
      await screen.getByRole('radio', { name: '10条' }).click()
      await tap(screen, '完成')
      await tap(screen, '成员设置')
    },
    stored: (world) => requireRow(teamsIn(world), TEAM.paid),
    theirs: { isLimitFree: false, limitFreeSettingObj: {} },
    own: { isLimitFree: true, limitFreeSettingObj: { limitFreeType: 'Count', limitFreeCount: 10 } },
  },
  {
    choice: '接诊时段',
    address: '/pages/user/onlineReceive',
    async choose({ screen }) {
      await tap(screen, /^接诊日期/)
      await screen.getByRole('checkbox', { name: '周三' }).click()
      await tap(screen, '完成')
    },
    stored: (world) => requireRow(teamsIn(world), TEAM.personal),
    before: { receptionPeriodType: 0, receptionPeriodDate: '[{"name":"周一","val":0}]' },
    theirs: { receptionPeriodType: 1, receptionPeriodDate: '[]' },
    own: { receptionPeriodType: 0, receptionPeriodDate: expect.stringContaining('周三') },
  },
  {
    choice: '入会密码',
    address: `/pages/medical/medical-initiate?id=${MEETING.planned}`,
    choose: ({ screen }) => screen.getByLabel('密码', { exact: true }).fill('5678'),
    save: '提交',
    stored: (world) => requireRow(meetingsIn(world), MEETING.planned),
    theirs: { meetingPassword: '' },
    own: { meetingPassword: '5678' },
  },
]

for (const { choice, address, choose, save = '保存', stored, before, theirs, own } of CHOICES)
  test(`a choice that replaces a colleague’s is not mixed with it: ${choice}`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const record = stored(sandbox.world)
    Object.assign(record, before)
    await app.open(address, { storage: { isRecordComplete: 1 } })
    await choose(app)
    Object.assign(record, theirs)
    await tap(screen, save)
    await expect(page.getByRole('dialog').last()).toContainText(`${choice}刚刚在别处被改过`)
    await answer(app, '换成我的')
    await expect.poll(() => record).toMatchObject(own)
  })

test('whoever takes a patient from all supervisors reads whom a colleague has just chosen', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const patient = teamPatientOf(sandbox.world, TEAM.main, PATIENT.lung)
  await openChat(app, sandbox)
  await tap(screen, '变更')
  await screen.getByRole('radio', { name: '指定主管医生' }).click()
  Object.assign(patient ?? {}, { supervisorUserIds: ['member'] })
  await tap(screen, '确定')
  await expect(page.getByRole('dialog').last()).toContainText('该患者将暂无主管医生')
  await answer(app, '确定')
  await expect(page.getByRole('dialog').last()).toContainText('主管医生刚刚在别处被改过')
  await expect(page.getByRole('dialog').last()).toContainText('苏婉清')
  await answer(app, '暂不保存')
  expect(patient).toMatchObject({ supervisorUserIds: ['member'] })
})

test('whoever changes what a colleague has just changed is asked', async ({ app, page, screen, sandbox }) => {
  const event = requireRow(adverseEventsIn(sandbox.world), 'ae-lung-vomiting')
  await app.open(`/pages/patient/add-ae?patientId=${PATIENT.lung}&id=${event.id}&editType=edit`)
  await choose(screen, 'CTCAE等级', '5级')
  event.ctcaeLevel = 'Four'
  await tap(screen, '提交')
  await expect(page.getByRole('dialog').last()).toContainText('CTCAE等级刚刚在别处被改过')
  await answer(app, '暂不保存')
  expect(event.ctcaeLevel).toBe('Four')
  await tap(screen, '提交')
  await expect(page.getByRole('dialog').last()).toContainText('CTCAE等级刚刚在别处被改过')
  // The colleague changes the event again while the question is open.
  event.aeOutcome = 'Ongoing'
  await answer(app, '换成我的')
  await app.expectToast('修改成功')
  expect(event).toMatchObject({ ctcaeLevel: 'Five', aeOutcome: 'Ongoing' })
})

test('a visit that both phones have moved ends up on one day', async ({ app, browser, page, sandbox }) => {
  const plan = issuedPlanId(PLAN.chemo, PATIENT.bowel)
  const other = await secondPhone(browser, sandbox)
  for (const phone of [app, other]) {
    await phone.open(`/pages/patient/management/edit?id=${plan}`)
    await tap(phone.screen, /后3天/)
    await tap(phone.screen.getByRole('dialog'), phone === app ? '4' : '5')
    await answer(phone, '完成')
  }
  await tap(other.screen, '保存')
  await other.expectToast('成功')
  await tap(app.screen, '保存')
  await expect(page.getByRole('dialog').last()).toContainText('节点刚刚在别处被改过')
  await answer(app, '换成我的')
  await app.expectToast('成功')
  const { nodes } = requireRow(issuedPlansIn(sandbox.world), plan)
  expect(nodes.filter((node) => node.nodeTimeType === 'Day').map(({ nodeTime }) => nodeTime)).toEqual([0, 4])
})

interface TextCase {
  /** The label of the field. */
  name: string
  address: string
  begin?: (screen: Locator) => Promise<unknown>
  save?: string
  /** The button to confirm the question that comes before saving. */
  confirm?: string
  /** Waits until the server has the change, if no toast says so. */
  arrives?: (phone: App) => Promise<unknown>
  stored: (world: World) => string | null | undefined
}

const TEXTS: TextCase[] = [
  {
    name: '患者备注',
    address: `/pages/patient/remark?patientId=${PATIENT.lung}&teamId=${TEAM.main}&isPermission=true`,
    stored: (world) => teamPatientOf(world, TEAM.main, PATIENT.lung)?.remark,
  },
  {
    name: '团队介绍',
    address: `/pages/team/editContent?id=${TEAM.mdt}&type=specialty`,
    save: '完成',
    stored: (world) => requireRow(teamsIn(world), TEAM.mdt).specialty,
  },
  {
    name: '擅长领域',
    address: '/pages/physician/specialty?id=older-doctor',
    stored: (world) => requireRow(olderRecordsIn(world), 'older-doctor').specialty,
  },
  {
    name: '问题描述',
    address: '/pages/user/orvena/template/index?id=orvena-1',
    stored: (world) => requireRow(orvenaTemplatesIn(world), 'orvena-1').title,
  },
  {
    name: '会诊诊断总结',
    address: `/pages/order/diagnosticReport?tradeId=${CONSULTATION.opinions}&fillInType=ReportToBeFilled&currentIsTeamAdmin=1`,
    stored: (world) =>
      requireRow(consultationsIn(world), CONSULTATION.opinions).report?.consultationDiagnosis,
  },
  {
    name: '过敏史',
    address: `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`,
    save: '无需开处方，直接结束问诊',
    confirm: '仍然结束问诊',
    arrives: (phone) => phone.expectRoute('pages/signView'),
    stored: (world) => requireRow(inquiriesIn(world), INQUIRY.refused).advice?.allergicHistory,
  },
  {
    name: '死亡原因',
    address: `/pages/patient/detail?patientId=${PATIENT.dead}&teamId=${TEAM.main}`,
    async begin(screen) {
      await screen.getByRole('tab', { name: '生存状态' }).click()
      await tap(screen, /已死亡/)
    },
    save: '确定',
    stored: (world) => answersIn(world, PATIENT.dead, 'DeathCertificate').死亡原因 as string,
  },
]

test.describe('whoever changes a text that another phone has just changed reads it first, and may put both together', () => {
  for (const { name, address, begin, save = '保存', confirm, arrives, stored } of TEXTS)
    test(name, async ({ app, browser, page, sandbox }) => {
      const other = await secondPhone(browser, sandbox)
      const text = (phone: App) =>
        field(phone.screen, name).or(phone.screen.getByLabel(name, { exact: true }))
      async function send(phone: App) {
        await tap(phone.screen, save)
        if (confirm) await answer(phone, confirm)
      }
      const isSaved = (phone: App) => (arrives ? arrives(phone) : phone.expectToast('成功'))
      for (const phone of [app, other]) {
        await phone.open(address, { storage: { 'search_im_step1-guide': 'true' } })
        await begin?.(phone.screen)
        await text(phone).fill(phone === app ? '无不适' : '青霉素过敏，禁用')
      }
      await send(other)
      await isSaved(other)
      await send(app)
      const question = page.getByRole('dialog').last()
      await expect(question).toContainText(`${name}刚刚在别处被改过`)
      await expect(question).toContainText('青霉素过敏，禁用')
      await answer(app, '暂不保存')
      expect(stored(sandbox.world)).toBe('青霉素过敏，禁用')

      await text(app).fill('青霉素过敏，禁用。无不适')
      await send(app)
      await answer(app, '换成我的')
      await isSaved(app)
      expect(stored(sandbox.world)).toBe('青霉素过敏，禁用。无不适')
    })
})

/** The doctor reads that the text can't be saved any more, and closes that notice. */
async function isClosed(app: App, text: string) {
  await expect(app.page.getByRole('dialog').last()).toContainText(text)
  await answer(app, '关闭')
}

test('a record that another phone has closed meanwhile can’t be changed any more, and looks so', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const other = await secondPhone(browser, sandbox)
  const record = `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`
  const allergies = field(screen, '过敏史')
  await app.open(record)
  await allergies.fill('青霉素过敏')
  await other.open(record)
  await tap(other.screen, '无需开处方，直接结束问诊')
  await answer(other, '仍然结束问诊')
  await sign(other)
  await expect
    .poll(() => requireRow(inquiriesIn(sandbox.world), INQUIRY.refused).status)
    .toBe('DoctorComplete')
  await tap(screen, '无需开处方，直接结束问诊')
  await isClosed(app, '不能再修改')
  await expect(screen.getByText('问诊已结束')).toBeVisible()
  await expect(allergies).toBeHidden()
  await expect(screen.getByRole('button', { name: /处方|诊断/ })).toHaveCount(0)

  const [account, doctor] = ['/pages/user/bankCard?showBtn=true', userOf(sandbox.world, 'doctor')]
  const texts = { bankName: '示例银行', bankBranch: '澜栖支行' }
  doctor.userReception = { bankProvince: '江苏省', bankCity: '苏州市' }
  await app.open(account)
  for (const label of ['银行卡卡号', '开户行名称', '开户行支行'])
    await screen.getByLabel(label).fill('6200000000000013')
  doctor.userReception = { ...doctor.userReception, ...texts, bankCardNo: '6200000000000005' }
  await tap(screen, '保存')
  await answer(app, '保存')
  await isClosed(app, '不能再修改')
  await expect(screen.getByLabel('银行卡卡号')).toHaveValue('6200000000000005')
  await expect(screen.getByLabel('银行卡卡号')).toBeDisabled()

  const { doctors } = requireRow(consultationsIn(sandbox.world), CONSULTATION.joined)
  await app.open(`/pages/order/diagnosticReport?tradeId=${CONSULTATION.joined}&fillInType=OpinionToBeFilled`)
  await screen.getByLabel('您的会诊意见').fill('同意手术')
  await tap(screen, '保存')
  // The opinion changes only now. Otherwise the page might reload before the tap.
  Object.assign(doctors.find(({ userId }) => userId === 'doctor') ?? {}, { opinion: '先行化疗' })
  await answer(app, '保存')
  await isClosed(app, '不能再修改')
  await expect(screen.getByText('先行化疗')).toBeVisible()

  const issued = requireRow(issuedPlansIn(sandbox.world), issuedPlanId(PLAN.targeted, PATIENT.lung))
  await app.open(`/pages/patient/management/edit?id=${issued.id}`)
  await screen.getByRole('switch', { name: '循环管理计划' }).click()
  issued.isStop = true
  await tap(screen, '保存')
  await isClosed(app, '不能再修改')
  expect(sandbox.received('/management-plan/patient/edit-plan')).toEqual([])
})

test('a limit that a colleague has changed does not move to another indicator by itself', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const range = () => normalRangeOf(requireRow(warningSettingsIn(sandbox.world), SETTING.marker))
  await app.open(withQuery('/pages/patient/warning/edit', { info: { id: SETTING.marker, edit: true } }))
  await tap(screen, /^预警指标/)
  await screen.getByRole('menuitem', { name: /^糖类抗原19-9/ }).click()
  Object.assign(range() ?? {}, { minNormalValue: 1 })
  await tap(screen, '保存')
  await expect(page.getByRole('dialog').last()).toContainText(/^自定义范围下限刚刚在别处被改过/)
  await answer(app, '换成我的')
  await app.expectToast('成功')
  expect(range()).toMatchObject({ minNormalValue: '0', maxNormalValue: '37' })
})

test('a save is finished although the page refreshes meanwhile', async ({ app, page, screen, sandbox }) => {
  await app.open(`/pages/patient/remark?patientId=${PATIENT.lung}&teamId=${TEAM.main}&isPermission=true`)
  await screen.getByLabel('患者备注').fill('青霉素过敏')
  await interrupt(sandbox, '/team/patient/list', () => tap(screen, '保存'))
  await backgroundBriefly(page)
  sandbox.control('release')
  await app.expectToast('操作成功')
  expect(teamPatientOf(sandbox.world, TEAM.main, PATIENT.lung)?.remark).toBe('青霉素过敏')
})

test('a conclusion that follows from a colleague’s change is confirmed before it is saved', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const evaluation = requireRow(recordsIn(sandbox.world), EVALUATION.lungLatest)
  await app.open(EVALUATION_EDITOR)
  await tap(screen.getByRole('region', { name: '非靶病灶评估' }), '完全缓解(CR)')
  evaluation.parseResult = evaluation.parseResult?.replaceAll(
    '"value":"部分缓解(PR)"',
    '"value":"疾病进展(PD)"',
  )
  await tap(screen, '确定')
  await expect(page.getByRole('dialog').last()).toContainText('合并后为“疾病进展(PD)”')
  await answer(app, '确定保存')
  await app.expectToast('操作成功')
  expect(conclusionsIn(sandbox.world)).toEqual(['疾病进展(PD)', '完全缓解(CR)', '疾病进展(PD)'])
})

test('photos that two doctors add to the same part of an evaluation are all kept', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const stored = () => requireRow(recordsIn(sandbox.world), EVALUATION.lungLatest).evaluateImage
  await app.open(EVALUATION_EDITOR)
  const part = screen.getByRole('region', { name: '非靶病灶评估' })
  await chooseFiles(page, () => tap(part, '上传图片'), await numbered(page, 1))
  const [theirs] = stored()?.targetLesion ?? []
  Object.assign(stored() ?? {}, { nonTargetLesion: [theirs] })
  await tap(screen, '确定')
  await app.expectToast('操作成功')
  const pictures = stored()?.nonTargetLesion ?? []
  expect(pictures).toEqual([theirs, expect.anything()])
  expect(numbersOf(sandbox, [pictures[1]?.imageUrl])).toEqual([1])
})

test('restored edits are laid over what a colleague has saved since', async ({ app, screen, sandbox }) => {
  const address = `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`
  await app.open(address)
  await choose(screen, '不良事件转归', '持续')
  await expect.poll(() => app.stored('form-ae-ae-lung-vomiting')).toBeTruthy()
  await app.restart()
  requireRow(adverseEventsIn(sandbox.world), 'ae-lung-vomiting').ctcaeLevel = 'Four'
  await app.visit(address)
  await app.expectToast(/已恢复\d+月\d+日未保存的内容/)
  await expect(screen.getByText('4级')).toBeVisible()
  await tap(screen, '提交')
  await app.expectToast('修改成功')
  expect(requireRow(adverseEventsIn(sandbox.world), 'ae-lung-vomiting')).toMatchObject({
    ctcaeLevel: 'Four',
    aeOutcome: 'Ongoing',
  })
})

test('disabling a template keeps the text that a colleague has just changed', async ({
  app,
  screen,
  sandbox,
}) => {
  const template = requireRow(orvenaTemplatesIn(sandbox.world), 'orvena-1')
  await app.open('/pages/user/orvena/template/detail?id=orvena-1')
  await expect(screen.getByText('使用中').first()).toBeVisible()
  template.content = '每日一次，每次一粒'
  await tap(screen, '禁用')
  await answer(app, '确定')
  await expect(screen.getByText('每日一次，每次一粒')).toBeVisible()
  expect(template).toMatchObject({ content: '每日一次，每次一粒', isValid: 'Disable' })

  template.isValid = 'Enable'
  await tap(screen, /设置/)
  await expect(screen.getByRole('switch')).toBeChecked()
})

test('a page takes in what one above it has saved', async ({ app, screen }) => {
  const address = '/pages/user/orvena/template/index?id=orvena-1'
  const question = screen.getByLabel('问题描述')
  await app.open(address)
  await expect(question).not.toHaveValue('')
  await app.visit(`${address}&form=detail`)
  await expect.poll(app.routes).toHaveLength(2)
  await question.fill('怎么吃药')
  await tap(screen, '保存')
  await expect.poll(app.routes).toHaveLength(1)
  await expect(question).toHaveValue('怎么吃药')
})

test('a dose from one phone and days from another are not signed together unread', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const written = () => prescriptionsIn(sandbox.world).findLast(({ tradeId }) => tradeId === INQUIRY.refused)
  const orderLink = `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&tradeId=${INQUIRY.refused}`
  const other = await secondPhone(browser, sandbox)
  await app.open(orderLink)
  await field(screen, '用药天数').fill('6')
  await expect.poll(() => app.stored(`form-prescription-${INQUIRY.refused}`)).toBeTruthy()
  await app.restart()

  async function setDose(dose: string) {
    await other.open(orderLink)
    await field(other.screen, '单次剂量').fill(dose)
    await tap(other.screen, /重新提交|完成/)
    await other.expectRoute('pages/signView')
  }
  await setDose('1')
  await app.visit('/pages/inquiry/add-prescription?prescriptionId=prescription-refused')
  await app.expectToast(/已恢复\d+月\d+日未保存的内容/)
  const question = page.getByRole('dialog').last()
  await tap(screen, '完成')
  await expect(question).toContainText('每次1粒，每日三次，3天')
  await expect(question).toContainText('每次4粒，每日三次，6天')
  await answer(app, '换成我的')
  await app.expectRoute('pages/signView')
  expect(written()?.items).toMatchObject([{ drugSingleDose: 4, useDays: 6 }])

  // The doctor has changed nothing since, but the next dose is not on the screen yet.
  await app.back()
  await app.expectRoute('pages/inquiry/add-prescription')
  await setDose('2')
  await tap(screen, '完成')
  await expect(question).toContainText('每次2粒，每日三次，6天，共3盒')
  await answer(app, '确定保存')
  await app.expectRoute('pages/signView')
  expect(written()?.items).toMatchObject([{ drugSingleDose: 2, useDays: 6, drugQuantity: 3 }])
})

test('a prescription signed on another phone has nothing left to save', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const address = `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&tradeId=${INQUIRY.refused}`
  const other = await secondPhone(browser, sandbox)
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await app.visit(address)
  await field(screen, '用药天数').fill('6')
  await other.open(address)
  await tap(other.screen, '重新提交')
  await sign(other)
  await expect.poll(() => prescriptionsIn(sandbox.world).at(-1)?.status).toBe('Submit')
  await tap(screen, '重新提交')
  await isClosed(app, '不能再修改')
  await expect(screen.getByRole('button', { name: /提交|完成/ })).toHaveCount(0)
  await app.back()
  await app.expectRoute('pages/order/personal-detail')
  expect(sandbox.received('/prescription/init')).toHaveLength(1)
})

const AE_EDITOR = `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`

const inRow = (screen: Locator, row: string, option: string) =>
  tap(screen.getByRole('group', { name: row }), option)

/** Fields that make sense only together: a colleague's change, the doctor's change, and the question that must come. */
const TOGETHER: {
  name: string
  there: (screen: Locator) => Promise<unknown>
  here: (screen: Locator) => Promise<unknown>
  question: (string | RegExp)[]
  saved: Record<string, unknown>
}[] = [
  {
    name: 'a grade and its event',
    there: (screen) => choose(screen, '不良事件名称', '乏力'),
    here: (screen) => choose(screen, 'CTCAE等级', '4级'),
    question: ['不良事件名称刚刚在别处被改过', '乏力', '呕吐', '3级', '4级'],
    saved: { aeName: '呕吐', ctcaeLevel: 'Four' },
  },
  {
    name: 'the code of a serious event',
    there: (screen) => inRow(screen, '是否SAE', '否'),
    here: (screen) => choose(screen, 'SAE编码', '危及生命'),
    question: ['是否SAE', /未填写\s*您的\s*危及生命/],
    saved: { isSae: true, saeCode: 'LifeThreatening' },
  },
  {
    name: 'what was done about the drug',
    there: (screen) => choose(screen, '用药研究处置方式', '永久停药'),
    here: (screen) => inRow(screen, '是否与药物相关', '否'),
    question: [/吗？\s*用药研究处置方式\s*现有\s*永久停药\s*您的\s*未填写/, '是否与药物相关'],
    saved: { isDrugRelate: false, drugRelateCode: null },
  },
]

test.describe('fields that belong together are not mixed from two phones', () => {
  for (const { name, there, here, question, saved } of TOGETHER)
    test(name, async ({ app, browser, page, screen, sandbox }) => {
      const event = () => requireRow(adverseEventsIn(sandbox.world), 'ae-lung-vomiting')
      const other = await secondPhone(browser, sandbox)
      for (const phone of [app, other]) await phone.open(AE_EDITOR)
      await here(screen)
      await there(other.screen)
      await tap(other.screen, '提交')
      await other.expectToast('修改成功')
      const theirs = { ...event() }
      await tap(screen, '提交')
      for (const text of question) await expect(page.getByRole('dialog').last()).toContainText(text)
      await answer(app, '暂不保存')
      expect(event()).toEqual(theirs)
      await tap(screen, '提交')
      await answer(app, '换成我的')
      await app.expectToast('修改成功')
      expect(event()).toMatchObject(saved)
    })
})

test('a feedback that two doctors answer gets one answer, and the words of the second are kept', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const address = '/pages/management-plan/scale-record-detail?id=form-record-1'
  const other = await secondPhone(browser, sandbox)
  for (const phone of [app, other]) await phone.open(address)
  await field(screen, '内容').fill('今天下午来院抽血，先停药')
  await screen.getByRole('checkbox', { name: '是否保存到模板' }).click()
  await field(other.screen, '内容').fill('可以继续目前的治疗')
  await tap(other.screen, '确认发送')
  await other.expectToast('成功')
  await tap(screen, '确认发送')
  await expect(page.getByRole('dialog')).toContainText('您的回复未发送')
  await answer(app, '复制我的')
  await app.expectToast('复制成功')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('今天下午来院抽血，先停药')
  await expect(field(screen, '内容')).toHaveValue('可以继续目前的治疗')
  expect(sandbox.received('/form/record/reply-update')).toHaveLength(1)
})

test('whoever saves an article that is deleted meanwhile is told so, and keeps the text', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/article/teaching-edit?type=edit&id=${ARTICLE.surgery}`)
  const title = screen.getByRole('textbox', { name: '标题' })
  await title.fill('术后须知')
  removeRows(articlesIn(sandbox.world), ({ id }) => id === ARTICLE.surgery)
  await tap(screen, '提交')
  await app.expectToast('已被删除')
  await expect(title).toHaveValue('术后须知')
})

test('whoever leaves an outpatient record half way finds it again', async ({ app, screen }) => {
  const address = `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await app.visit(address)
  await field(screen, '过敏史').fill('青霉素过敏')
  await field(screen, '治疗意见').fill('')
  await app.back()
  await answer(app, '保存并离开')
  await app.expectToast('还未填写治疗意见')
  await app.expectRoute('pages/order/personal-detail')
  await app.visit(address)
  await expect(field(screen, '过敏史')).toHaveValue('青霉素过敏')
})
