import { computed } from 'vue'
import { popList } from '@/common/repeatOptions'
import { create } from '@/common/server/create'
import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { Agree } from '@/composables/useForm'
import { useLoader, useReply } from '@/composables/useLoader'
import { useQuestion } from '@/composables/useQuestion'
import { priceLimitsOf, loadPriceLimits } from '@/features/teams/priceLimits'
import { useStore } from '@/store/central'
import type { Hours, MdtRow } from './api'
import {
  followupBody,
  followupFault,
  followupFormOf,
  mdtFault,
  mdtRowOf,
  roomFault,
  roomFormOf,
  fenOf,
} from './forms'
import { publishedTime } from './hours'
import { useTabForm } from './useTabForm'

export const TAB_INDEX = { room: 0, mdt: 1, followup: 2 } as const

const HOURS = {
  receptionPeriodType: '接诊时段',
  receptionPeriodDate: '接诊时段',
  receptionPeriodTime: '接诊时段',
}
const HOURS_TEXTS = {
  receptionPeriodType: (type: Hours['receptionPeriodType']) =>
    popList.find(({ val }) => val === type)?.name ?? '',
  receptionPeriodTime: ({ showTime = '' }: Hours['receptionPeriodTime']) => showTime,
}
/** The days on which a doctor receives patients. The weekdays count only if the period is "自定义". */
const DAYS = ['receptionPeriodType', 'receptionPeriodDate']
const SAVING = { showLoading: true }

/**
 * The state of the reception settings: the doctor, the price limits and the forms of the three tabs, with their
 * requests.
 */
export function useReceptionForms() {
  const user = useReply('/user/current-get', () => ({}), { immediate: false })
  const setting = useLoader(loadPriceLimits, { immediate: false })
  /** The price limits. No form shows before they have loaded. */
  const limits = computed(() => priceLimitsOf(setting.data || undefined))

  let createdRoomId = ''
  const roomId = () => (user.data && user.data.userReception?.inquiryTeamId) || createdRoomId
  const room = useTabForm({
    tab: TAB_INDEX.room,
    draftKey: 'reception-room',
    empty: roomFormOf(),
    names: {
      teamName: '诊室名称',
      intro: '擅长疾病',
      specialty: '个人介绍',
      ...HOURS,
      receiptInquiryAmountYuan: '问诊价格',
      receiptInquiry: '问诊开关',
    },
    texts: HOURS_TEXTS,
    mergeTogether: [DAYS],
    faultOf: (form, stored) => roomFault(form, limits.value.personal, stored),
    async load() {
      const id = roomId()
      if (!id) return roomFormOf()
      const reply = await request('/team/get', { id })
      return reply.success ? roomFormOf(reply.data) : undefined
    },
    async send(form) {
      const id = form.id || roomId()
      const sent = { ...form, id }
      const model = { ...sent, receptionPeriodTime: publishedTime(form) }
      const update = (made: string) => write('/team/update', { model: { ...model, id: made } }, SAVING)
      const reply = await (id
        ? update(id)
        : create(
            '/team/add',
            { model },
            // After a request without an answer, any clinic that is found is the new one, since a doctor has only one.
            {
              rows: async () =>
                (await user.reload()) ? [{ id: roomId() }].filter((row) => row.id) : undefined,
              isSame: () => true,
              update,
            },
            SAVING,
          ))
      if (!reply.success) return undefined
      createdRoomId = reply.data?.id ?? id
      return { ...sent, id: createdRoomId }
    },
  })

  const mdt = useTabForm<MdtRow[]>({
    tab: TAB_INDEX.mdt,
    draftKey: 'reception-mdt',
    empty: [],
    names: { form: '接诊金额' },
    texts: {
      form: (rows: MdtRow[]) =>
        rows
          .map(({ teamName = '', receptionAmountYuan }) => `${teamName} ${receptionAmountYuan}元`)
          .join('\n'),
    },
    faultOf: (rows) => mdtFault(rows, limits.value.mdtMax),
    async load() {
      const reply = await request('/team/userSetting/getByUserId', { teamType: 'Consultation' })
      return reply.success ? (reply.data ?? []).map(mdtRowOf) : undefined
    },
    async send(rows) {
      const teamUserSetting = rows.map((row) => ({ ...row, receptionAmount: fenOf(row) }))
      const reply = await write('/team/userSetting/updateByUserId', { teamUserSetting }, SAVING)
      return reply.success ? teamUserSetting : undefined
    },
  })

  /** Asks whether to change a follow-up package that is already stored. */
  const change = useQuestion()
  let hasStoredPackage = false

  async function confirmsChange(_form: unknown, agree: Agree): Promise<boolean> {
    if (!hasStoredPackage || !followup.isEdited) return true
    return agree({}, async () => !!(await change.ask()))
  }

  const followup = useTabForm({
    tab: TAB_INDEX.followup,
    draftKey: 'reception-followup',
    empty: followupFormOf(),
    names: {
      amount: '价格',
      isEnable: '服务包开关',
      replyTime: '回复时效',
      remindType: '提醒方式',
      remindTypeDesc: '提醒方式',
      enableRenewal: '续费设置',
      enableRenewalAutoConfirm: '续费设置',
      ...HOURS,
      remindSkipHolidays: '接诊时段',
    },
    texts: {
      ...HOURS_TEXTS,
      remindType: () => '',
      remindSkipHolidays: (skips: boolean) => (skips ? '节假日除外' : ''),
      enableRenewal: (isOn: boolean) => (isOn ? '开通' : '不开通'),
      enableRenewalAutoConfirm: (isAutomatic: boolean) => (isAutomatic ? '自动确认' : '手动确认'),
    },
    mergeTogether: [
      [...DAYS, 'remindSkipHolidays'],
      ['enableRenewal', 'enableRenewalAutoConfirm'],
    ],
    faultOf: (form, stored) => followupFault(form, limits.value.followup, stored),
    prepare: confirmsChange,
    async load() {
      const reply = await request('/physicianReception/followupSetting/get', {})
      if (!reply.success) return undefined
      hasStoredPackage ||= !!reply.data?.amount
      return followupFormOf(reply.data)
    },
    async send(form) {
      const reply = await write('/physicianReception/followupSetting', followupBody(form), SAVING)
      hasStoredPackage ||= reply.success
      return reply.success ? form : undefined
    },
  })

  /** Reloads the doctor, the limits and the clinic. Resolves with whether there is a stored clinic. */
  async function reload() {
    const loadingUser = user.reload()
    void setting.reload()
    const loaded = await loadingUser
    if (!loaded) return false
    useStore().setUser(loaded)
    return (await room.reload()) && !!room.form.id
  }

  return { user, setting, limits, room, mdt, followup, change, reload }
}
