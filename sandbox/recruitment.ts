/*
 * Keeps two ledgers of bookings for each user, wish lamps and points, and signs up doctors who
 * were invited by a colleague's code. A booking holds only a change; balances and totals are
 * summed anew on each read by `ledgerOf` and `sumOf`. The invited doctor's app can look up the
 * inviter first, and `acceptInvitation` then registers the doctor and books points for the
 * inviter. Those points show up in the inviter's list.
 */
import type { GiftConversionIntent, InvitationRegistration } from '@/features/recruitment/api'
import { htmlPage } from './engine/html'
import { timeText } from './seed/dates'
import { reportSheet } from './seed/pictures'
import { lampsIn, pointsIn, type Booking } from './seed/recruitment'
import { usersIn } from './seed/users'
import { paged, refuse, serve, type Context } from './serve'
import { checkCode, register } from './signIn'
import { newId, table, type World } from './world'

const POINTS_PER_COLLEAGUE = 15
const LAMP_RULES = [
  '1. 向患者出示您的名片二维码',
  '2. 每位患者绑定，点亮一盏心愿灯',
  '3. 活动期间的心愿灯可兑换澜豆',
  '4. 同一位患者只计一次',
]

/**
 * Holds one intent per user id, so a later one replaces the earlier.
 */
const intentsIn = table(() => new Map<string, GiftConversionIntent>())

const sumOf = (bookings: Booking[]) => bookings.reduce((sum, { change }) => sum + change, 0)
/**
 * The first seven characters of the time text are the year and month, so comparing them as text
 * follows the calendar.
 */
const monthOf = ({ at }: Booking) => timeText(at).slice(0, 7)

/** A user's gains and losses of wish lamps or points, each with the balance at the end of its month. */
function ledgerOf(all: Booking[], userId: string) {
  // Suppose a user gains 15 twice in March and loses 10 in April. Both March rows get the balance
  // 30 and the April row gets 20, whatever the order of the rows.
  const own = all.filter((booking) => booking.userId === userId)
  return own.map((booking) => ({
    ...booking,
    balance: sumOf(own.filter((other) => monthOf(other) <= monthOf(booking))),
  }))
}

/**
 * Without the check of `code`, a missing code would match the first user who has no invitation
 * code.
 */
const inviterOf = (world: World, code: string) =>
  usersIn(world).find(({ physician }) => code && physician?.invitationCode === code)

function acceptInvitation(form: InvitationRegistration, { world }: Context) {
  const { phoneNo, name, careSiteName, departmentId, departmentName, positionId, positionName } = form
  // Comes before the lookup and the registration, so nothing is stored if the code is refused.
  checkCode(world, phoneNo, form.captcha)
  const known = usersIn(world).find((user) => user.phoneNo === phoneNo)
  // A phone number that is already registered changes nothing and earns the inviter no points.
  if (known) return { data: { userId: known.id, isRegister: true } }

  const user = register(world, phoneNo)
  user.physician = {
    ...user.physician,
    name,
    careSiteName,
    departmentId,
    departmentName,
    positionId,
    positionName,
  }
  // A code that belongs to nobody doesn't stop the registration; just the reward is skipped.
  const inviter = inviterOf(world, form.invitationCode)
  if (inviter?.physician) {
    pointsIn(world).unshift({
      userId: inviter.id,
      title: `邀请${name}医生注册`,
      at: Date.now(),
      change: POINTS_PER_COLLEAGUE,
    })
    // `prizeAmount` is a running total beside the ledger, so both must rise together: from
    // undefined to 15, then to 30.
    inviter.physician.prizeAmount = (inviter.physician.prizeAmount ?? 0) + POINTS_PER_COLLEAGUE
  }
  return { data: { userId: user.id, isRegister: false } }
}

export const recruitment = serve(
  {
    '/activityInvitation/getConfig': (_, { world }) => ({
      data: { rulePagePic: reportSheet(world, '心愿灯活动规则', LAMP_RULES) },
    }),
    '/activityInvitation/getCount': (_, { world, user }) => ({
      data: { count: sumOf(ledgerOf(lampsIn(world), user.id)), showIcon: true },
    }),
    '/activityInvitation/list': (body, { world, user }) => {
      const ledger = ledgerOf(lampsIn(world), user.id)
      // `monthSum` differs by month, while `total` is the same in each row and equals the number
      // from `getCount`.
      const rows = ledger.map(({ title, at, change, balance }) => ({
        operationDesc: title,
        auditTime: timeText(at),
        score: change,
        monthSum: balance,
        total: sumOf(ledger),
      }))
      return paged(body, rows)
    },
    '/activityGiftConversion/record': () => ({}),
    '/activityGiftConversion/read': (_, { world, user }) => ({ data: intentsIn(world).get(user.id) }),
    '/activityGiftConversion/create': (intent, { world, user }) => {
      intentsIn(world).set(user.id, intent)
      return {}
    },
    '/activity/invitation/list': (body, { world, user }) => {
      const rows = ledgerOf(pointsIn(world), user.id).map(({ title, at, change, balance }) => ({
        prizeTypeDesc: title,
        createTime: timeText(at),
        amount: change,
        monthsSum: balance,
      }))
      return paged(body, rows)
    },
    '/activity/invitation/inviterInfo': ({ invitationCode }, { world }) => {
      const { physician } = inviterOf(world, invitationCode) ?? refuse(-404, '邀请链接已失效')
      return { data: { name: physician?.name, trackingId: newId(world, 'invitation') } }
    },
    '/activity/invitation/saveInvitationRelation': acceptInvitation,
  },
  {
    open: ['/activity/invitation/inviterInfo', '/activity/invitation/saveInvitationRelation'],
    pages: {
      '/view/download.html': () =>
        htmlPage(
          '下载Tavio',
          '<h1>下载Tavio</h1><p>沙箱没有安装包，请<a href="/#/pages/login">在浏览器中登录</a>。</p>',
        ),
    },
  },
)
