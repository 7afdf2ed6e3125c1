import type { UserInfo } from '@/common/user'
import { NO_MDT_CLINIC } from '@/features/teams/recommend/recommendation'
import { linkTo } from '@/urls/links'
import { ORDER_KIND } from '../routing'
import { withoutEmpty } from '../rows'
import type { DoctorSetup } from './useDoctorSetup'

/** The notice that shows instead of an empty list of orders. */
export interface Notice {
  picture: string
  text: string
  /** Whether the notice ends with the number of customer service. */
  withPhone?: boolean
  button?: { text: string; address: string; plus?: boolean }
}

const NO_ORDERS: Notice = { picture: 'empty_order_list', text: '您还没有相关订单' }

const setUp = (text: string, rest: Partial<Notice>): Notice => ({
  picture: 'empty_MDT_search',
  text,
  ...rest,
})

function followNotice({ isPatientManagerAdminUser, isEnabledFollowup }: Partial<UserInfo>): Notice {
  const picture = 'empty_follow_up'
  if (isPatientManagerAdminUser === false) {
    const button = { text: '立即创建', address: linkTo('pages/team/add', { pl: true }) }
    return { picture, text: '创建管理小组后即可开通\n随访服务包', button }
  }
  const button = { text: '立即开通', address: linkTo('pages/order/follow-up-intro') }
  return isEnabledFollowup ? NO_ORDERS : { picture, text: '尚未开通随访服务包\n点击按钮立即开通', button }
}

export function emptyListNotices(kind: number, { user, created }: DoctorSetup): Notice[] {
  const address = linkTo('pages/user/onlineReceive', { current: kind })
  if (kind === ORDER_KIND.follow) return [followNotice(user)]
  if (kind === ORDER_KIND.personal) {
    const button = { text: '开通个人问诊', address, plus: true }
    return [
      created.includes('Personal') ? NO_ORDERS : setUp('尚未开通个人问诊\n点击下方按钮立即开通', { button }),
    ]
  }
  const hasClinic = created.includes('Consultation')
  return withoutEmpty(
    !hasClinic && setUp(NO_MDT_CLINIC, { withPhone: true }),
    user.physician?.mdtServiced === false
      ? setUp('尚未完成MDT接诊设置\n点击按钮立即开通', { button: { text: '立即开通', address } })
      : hasClinic && NO_ORDERS,
  )
}

/** The notice to a doctor for whom the platform has not opened inquiries yet. */
export const NOT_WHITE_LISTED = setUp(
  '当前功能正在内测，您可联系平台管理员\n为您开启问诊，或通过页面help留言',
  {
    withPhone: true,
  },
)

/** The notice that shows instead of an empty list of inquiries by text. */
export const textInquiryNotice = (hasClinic: boolean) =>
  hasClinic
    ? NO_ORDERS
    : setUp('暂无个人诊室，请先创建', {
        button: { text: '立即创建', address: linkTo('pages/team/add', { pl: 0 }), plus: true },
      })
