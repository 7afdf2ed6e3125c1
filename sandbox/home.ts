import type { UserInfo } from '@/common/user'
import type { Material, ScheduleKind, ScheduleRow } from '@/features/home/api'
import { htmlPage } from './engine/html'
import { ownOrders } from './orders/order'
import { hospitalReturns } from './plans/appointments'
import { consultationsIn } from './seed/consultations'
import { dateText, daysAhead, timeText } from './seed/dates'
import { bannersIn, coverPicture, shortcutsIn } from './seed/home'
import { treatedPatients } from './seed/todos'
import { userOf } from './seed/users'
import { control, paged, serve, type Context } from './serve'
import { countsOf, dailyCounts, inquiryCounts, ofMyLivingPatients, projectCounts, subjectOf } from './todos'
import { removeRows, table } from './world'

type Appointment = ScheduleRow & { label: ScheduleKind; day: string }

const KIND_NAMES = { BackHospital: '回院提醒', InHospital: '今日入院', MDT: 'MDT问诊' } satisfies Record<
  ScheduleKind,
  string
>

/** The patients to be admitted to hospital for chemotherapy, two a day from today on. */
const admissionsIn = table((world) =>
  treatedPatients(world)
    .filter(({ course }) => course.treatments.includes('化疗'))
    .slice(0, 10)
    .map(({ about }, index) => ({
      ...about,
      id: `admission-${index + 1}`,
      label: 'InHospital' as const,
      day: dateText(daysAhead(Math.floor(index / 2))),
    })),
)

function appointments(context: Context): Appointment[] {
  const { world } = context
  const returns = hospitalReturns(world).flatMap((row): Appointment[] => [
    { ...row, label: 'BackHospital' },
    { ...row, label: 'InHospital', day: row.inHospitalDate?.slice(0, 10) ?? '' },
  ])
  const consultations = ownOrders(consultationsIn(world), context)
    .filter(({ cancelledAt }) => !cancelledAt)
    .sort((a, b) => a.startsAt - b.startsAt)
    .map((order): Appointment => ({
      ...subjectOf(world, order),
      label: 'MDT',
      targetId: order.id,
      remark: order.description,
      day: dateText(order.startsAt),
      timeDesc: timeText(order.startsAt).slice(0, 16),
    }))
  return [...ofMyLivingPatients(context, [...returns, ...admissionsIn(world)]), ...consultations]
}

const schedule = (context: Context, day: string, kind: string): ScheduleRow[] =>
  appointments(context)
    .filter((row) => row.day === day && row.label === kind)
    .map((row) => ({ timeDesc: day, labelDesc: KIND_NAMES[row.label], ...row }))

function inquiryState({ userReception }: UserInfo) {
  if (userReception?.inquiryTeamId) return 'Default'
  return userReception?.esignStatus ? 'Filing' : 'Activate'
}

/** Popups that a control has triggered. The next doctor who opens the home page gets each of them, once. */
const pushedIn = table(() => ({ covers: [] as Material[], earnings: [] as string[] }))

function setReception(user: UserInfo, changes: UserInfo['userReception']) {
  user.userReception = { ...user.userReception, ...changes }
  return {}
}

export const home = serve(
  {
    '/shortcut/list': (body, { world, user }) =>
      paged(
        body,
        shortcutsIn(world).map((row) => ({ ...row, relUrl: row.relUrl?.replace('{user}', user.id) })),
      ),
    '/page-module/get': (_, { world }) => ({ data: { dataList: [bannersIn(world)] } }),

    '/app/home/backlog': (_, context) => {
      const project = projectCounts(context)
      return {
        data: {
          consultation: { ...inquiryCounts(context), backlogState: inquiryState(context.user) },
          daily: dailyCounts(context),
          project: project.totalCount ? project : undefined,
        },
      }
    },

    '/app/home/schedule/count': ({ day }, context) => ({
      data: countsOf(
        Object.fromEntries(
          Object.entries(KIND_NAMES).map(([kind, name]) => [name, schedule(context, day, kind)]),
        ),
      ),
    }),
    '/app/home/schedule': ({ day, labelType }, context) => ({ list: schedule(context, day, labelType) }),
    '/management-plan/patient/task/confirm-hospital': ({ id }, { world }) => {
      removeRows(admissionsIn(world), (row) => row.id === id)
      return {}
    },

    '/api/message/precisePushSetting/popup': (_, { world }) => ({
      data: { materiel: pushedIn(world).covers.shift() },
    }),
    '/tradeProject/popup': (_, { world }) => {
      const text = pushedIn(world).earnings.shift()
      return { data: { popup: !!text, text } }
    },
    '/user/updateShowBulletBox': (_, { user }) => setReception(user, { showBulletBox: false }),
    '/user/clearHomePageOnlineConsultation': (_, { user }) => setReception(user, { showHpoct: false }),
  },
  {
    title: '首页',
    pages: {
      '/sandbox/primer': () =>
        htmlPage(
          '全程管理入门指南',
          '<h1>全程管理入门指南</h1><p>一、创建团队，邀请患者扫码报到。</p><p>二、为患者下发管理计划。</p><p>三、设置指标预警，及时跟进。</p>',
        ),
    },
    controls: {
      pushCover: control('推送首页图片', { route: '/pages/physician/business-card' }, ({ route }, world) => {
        const link = route && world.origin + route
        pushedIn(world).covers.push({
          id: 'material-1',
          settingId: 'push-1',
          picture: coverPicture(world),
          link,
        })
      }),
      announceEarnings: control('提示新的收益', { text: '您上月的全程管理收益已结算' }, ({ text }, world) => {
        pushedIn(world).earnings.push(text)
      }),
      inviteToMdt: control('邀请加入多学科门诊', { user: 'doctor' }, ({ user }, world) => {
        setReception(userOf(world, user), { showBulletBox: true })
      }),
    },
  },
)
