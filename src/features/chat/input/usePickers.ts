import { watch } from 'vue'
import { bus } from '@/common/events'
import { quietly } from '@/common/server/httpClient'
import { storage, type StorageKey } from '@/common/storage'
import { useLoader } from '@/composables/useLoader'
import { usePickerPage } from '@/composables/usePickerPage'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import type { PickedForm } from '@/features/forms/api'
import { parseAddress } from '@/runtime/address'
import { currentPages, topPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'
import { hideToast, msg } from '@/runtime/toast'
import { loadCareGroup } from '@/store/team'
import { linkTo } from '@/urls/links'
import type { Route } from '@/urls/pageTable'
import type { OutgoingMessage } from '../api'
import type { MsgType } from '../kinds'
import { useChat } from '../room/useChat'
import { quoteFields, templateMessage } from './compose'
import { isNote } from './mentions'

interface Picker {
  /**
   * The address of the page on which the doctor picks. `listTeam` is the care group whose list shows, if not the chat's
   * own team.
   */
  address(teamId: string, listTeam?: string): string
  /** The storage key of the picked entries. The picker writes them only when the doctor confirms. */
  key: 'patientEducation_mass' | 'scale_mass' | 'questionnaire_mass' | 'MDT_recommend' | '1v1_recommend'
  /** The storage key of the ticks that the doctor has not confirmed yet. */
  ticks?: StorageKey
  /** A page that opens from the picker, and on which the doctor can also confirm. */
  detail?: Route
  message(entry: PickedForm): OutgoingMessage
}

/** How long the toast "正在发送…" shows, unless the toast about the result replaces it sooner. */
const SENDING_MS = 10_000

const task = (msgType: MsgType, { id, title = '' }: PickedForm) => ({
  msgType,
  msgExtData: { targetId: id },
  content: title,
})

const PICKERS = {
  PatientEducation: {
    address: (_, teamId) => linkTo('pages/article/teaching-list', { teamId }),
    key: 'patientEducation_mass',
    ticks: 'patientEducation',
    message: (article) => task('PatientEducation', article),
  },
  Scale: {
    address: (_, teamId) => linkTo('pages/management-plan/scale-list', { targetType: 'Scale', teamId }),
    key: 'scale_mass',
    ticks: 'scale',
    message: (form) => task(form.formType ?? 'Scale', form),
  },
  Questionnaire: {
    address: (_, teamId) =>
      linkTo('pages/management-plan/scale-list', { targetType: 'Questionnaire', teamId }),
    key: 'questionnaire_mass',
    ticks: 'questionnaire',
    message: (form) => task('Questionnaire', form),
  },
  RecommendMDTInquiry: {
    address: () => linkTo('pages/inquiry/mdtList'),
    key: 'MDT_recommend',
    detail: 'pages/team/mdtTeamDetail',
    message: ({ id, title = '' }) => ({
      msgType: 'RecommendMDTInquiry',
      msgExtData: { teamId: id },
      content: title,
    }),
  },
  RecommendPersonal: {
    address: (teamId) => linkTo('pages/inquiry/physician-list', { teamId }),
    key: '1v1_recommend',
    message: ({ id }) => ({ msgType: 'Recommend1v1Inquiry', msgExtData: { userIdFor1v1: id }, content: '' }),
  },
} satisfies Record<string, Picker>

export type PickerName = keyof typeof PICKERS

/**
 * Opens the screens on which something is picked for this chat, and sends what is confirmed there. `mayQuote` tells
 * whether a quick reply answers the quoted message, if there is one.
 */
export function usePickers(mayQuote: () => boolean) {
  const chat = useChat()
  const page = usePage()
  const screen = useScreen()
  let opened: Picker | undefined

  const forget = ({ key, ticks }: Picker) => storage.remove(key, ticks ?? key)

  /**
   * Whether the open picker belongs to this chat. A link or a notification can put another chat, with a picker of its
   * own, on top of this one.
   */
  function isOnTop({ address, detail }: Picker) {
    const pages = currentPages()
    const [first, ...above] = pages.slice(pages.indexOf(page) + 1)
    const isPicker = first?.route === parseAddress(address(chat.room.teamId)).route
    return isPicker && above.every(({ route }) => route === detail)
  }

  bus('sendMsg').on(async () => {
    if (!opened || !isOnTop(opened)) return
    const messages = (storage.get(opened.key) ?? []).map(opened.message)
    forget(opened)
    // This toast says that the messages are on their way. The picker no longer shows the ticks, so the doctor might
    // otherwise pick the same entries again.
    if (messages.length) msg('正在发送…', SENDING_MS)
    const accepted = await Promise.all(messages.map((message) => chat.send(message)))
    if (!accepted.length || !accepted.every(Boolean)) return
    hideToast()
    screen.tellDone('发送成功')
  })

  watch(topPage, (top) => {
    if (top !== page || !opened) return
    forget(opened)
    opened = undefined
  })

  const pickTemplate = usePickerPage('remind', async (template) => {
    const isUnclear = isNote(chat.quoted) || chat.messages.isWithdrawn(chat.quoted?.id)
    if (isUnclear && !(await chat.mayGoToPatient())) return
    const message = templateMessage(template)
    // A quick reply answers no note, so the next text still asks whom it is for.
    const begunAt = 0
    if (mayQuote()) void chat.reply(message, { begunAt })
    else void chat.send({ ...message, ...quoteFields() }, { begunAt })
  })

  /**
   * Whether the chat belongs to a clinic or another team that is no care group. Such a team has no lists to pick from,
   * so the picker shows those of a care group. What is picked there is sent in this chat.
   */
  const isClinic = () => !!chat.room.teamType && chat.room.teamType !== 'PatientManager'
  const careGroup = useLoader(loadCareGroup, { immediate: false })
  watch(isClinic, (wanted) => wanted && quietly(careGroup.reload), { immediate: true })
  const listTeam = async () => (isClinic() && (careGroup.data || (await careGroup.reload()))) || undefined

  return {
    open: useSubmit(async (name: PickerName) => {
      const picker = PICKERS[name]
      const address = picker.address(chat.room.teamId, await listTeam())
      opened = picker
      forget(opened)
      return screen.openPicker(address)
    }),
    quickReply: useSubmit(async () => {
      void chat.viewNewMessage()
      return pickTemplate(
        linkTo('pages/reply-template/list', {
          source: chat.room.patientChat ? 'chat' : undefined,
          teamId: await listTeam(),
        }),
      )
    }),
  }
}
