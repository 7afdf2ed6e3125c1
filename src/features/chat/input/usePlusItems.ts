import type { Component } from 'vue'
import IconAe from '~icons/tabler/alert-octagon'
import IconArticle from '~icons/tabler/book-2'
import IconHospital from '~icons/tabler/building-hospital'
import IconQuestionnaire from '~icons/tabler/clipboard-text'
import IconReport from '~icons/tabler/flag'
import IconPack from '~icons/tabler/heart-handshake'
import IconInfo from '~icons/tabler/id'
import IconBind from '~icons/tabler/link'
import IconScale from '~icons/tabler/list-check'
import IconPhone from '~icons/tabler/phone'
import IconPicture from '~icons/tabler/photo'
import IconClinic from '~icons/tabler/stethoscope'
import IconMdt from '~icons/tabler/users-group'
import { create } from '@/common/server/create'
import { getUserId } from '@/common/server/session'
import { usePicturePicker } from '@/components/pictures/usePicturePicker'
import { useDelay } from '@/composables/useDelay'
import { useLayer } from '@/composables/useLayer'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { logger } from '@/platform/logger'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import type { MsgType } from '../kinds'
import { useChat } from '../room/useChat'
import type { PickerName } from './usePickers'

const DOUBLE_TAP_MS = 1000
const MAX_PICTURES = 10

export interface PlusItem {
  type: string
  text: string
  icon: Component
  isNew?: boolean
  run(): unknown
}

/** The pages of the plus-menu, with what each item does. */
export function usePlusItems(openPicker: (name: PickerName) => unknown) {
  const screen = useScreen()
  const { room, counters, send, mayGoToPatient, newestTime } = useChat()
  const { teamId, patientId } = room
  const wait = useDelay()
  const call = useLayer(() => import('./PrivateCall.vue'))
  const choosePictures = usePicturePicker()

  const item = (type: string, text: string, icon: Component, action: () => unknown): PlusItem => ({
    type,
    text,
    icon,
    run: useSubmit(action),
  })
  const picker = (type: PickerName, text: string, icon: Component) =>
    item(type, text, icon, () => openPicker(type))

  /** Sends a card at one tap. Waits, so that a double tap doesn't send two. */
  function sendCard(msgType: MsgType, content = '') {
    void send({ msgType, msgExtData: {}, content })
    return wait(DOUBLE_TAP_MS)
  }

  async function sendPictures() {
    const begunAt = newestTime()
    const files = await choosePictures(MAX_PICTURES)
    if (!files.length || !(await mayGoToPatient())) return
    for (const file of files)
      void send({ msgType: 'Picture', msgExtData: {}, content: '' }, { file, begunAt })
  }

  async function recommendPack() {
    const content = `确定为患者推荐【${room.record?.team?.adminUserName ?? ''}医生】的随访服务包？`
    if (await screen.ask({ content })) await sendCard('RecommendFollowUpServicePack')
  }

  async function recommendMdt() {
    const user = counters.user.data || (await counters.user.reload())
    if (!user) return msg('网络不稳定')
    if (user.userReception?.weatherInMdtTeam) await screen.onTop(() => openPicker('RecommendMDTInquiry'))
    else msg('您目前暂未加入任何团队，可联系平台工作人员协助操作')
  }

  function inviteToBind() {
    logger.track('doctor_invite_binding', { user_id: getUserId(), teamId })
    return sendCard('InviteBind')
  }

  async function reportAe() {
    const model = { patientId, teamId }
    const reply = await create('/ae-report/add', { model }, { what: '提交的AE上报' }, { showLoading: true })
    if (reply.success) screen.tellDone('上报成功')
    await wait(DOUBLE_TAP_MS)
  }

  const pictures = item('Picture', '图片', IconPicture, () => void sendPictures())
  const withPatient = [
    [
      pictures,
      item('callPhopne', '电话沟通', IconPhone, () => call.show(() => ({ room, onClose: call.hide }))),
      picker('PatientEducation', '患教资料', IconArticle),
      picker('Scale', '发量表', IconScale),
      item('RecommendFollowUpServicePack', '推荐随访包', IconPack, recommendPack),
      { ...picker('RecommendPersonal', '推荐个人问诊', IconClinic), isNew: true },
      item('RecommendMDTInquiry', '推荐MDT', IconMdt, recommendMdt),
      picker('Questionnaire', '发问卷', IconQuestionnaire),
    ],
    [
      item('PatientInfoEdit', '完善患者信息', IconInfo, () => sendCard('PatientInfoEdit', '请完善患者信息')),
      item('InviteBind', '邀请绑定', IconBind, inviteToBind),
      item('BackHospital', '回院复查', IconHospital, () =>
        sendCard('BackHospital', '请于近期回院找我复查，检查你目前的恢复情况'),
      ),
      item('AeReport', 'AE上报', IconAe, reportAe),
      item('Vector', '举报', IconReport, () => screen.open(linkTo('pages/user/feedback'))),
    ],
  ]
  return () => (room.patientChat ? withPatient : [[pictures]])
}
