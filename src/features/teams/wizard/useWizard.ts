import { computed, reactive, shallowRef, watch } from 'vue'
import { nowText } from '@/common/dates'
import { unsentNoticeOf } from '@/common/edits/unsentForms'
import { bus } from '@/common/events'
import { noteRole } from '@/common/permissions'
import { resumeUploads } from '@/common/pictures/chosenPictures'
import { readMetaData } from '@/common/server/metaData'
import { checkLogin } from '@/common/server/session'
import type { TeamType } from '@/common/team'
import { useEdits } from '@/composables/form/useEdits'
import { recordOf } from '@/composables/useForm'
import { useLoader, useReply } from '@/composables/useLoader'
import { usePickerPage } from '@/composables/usePickerPage'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { useToastAndLeave } from '@/composables/useToastAndLeave'
import { runCancellable } from '@/runtime/cancellableSends'
import { showFault, type Fault } from '@/runtime/fault'
import { onPageShow, usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import { useQuery } from '@/urls/useQuery'
import type { Assistant, FullTeam } from '../api'
import { useMayManage } from '../members'
import { loadPriceLimits } from '../priceLimits'
import { ruleKey } from '../reception/rules'
import { hasPrice, type CheckContext } from './checks'
import {
  addPicks,
  assistantText,
  changeAssistant,
  clearDraft,
  defaultPermissions,
  doctorsOf,
  draftOf,
  editableTeam,
  FIELD_NAMES,
  FIELD_TEXTS,
  keepDraft,
  type TeamChange,
} from './draft'

export const LAST_STEP = 3

interface Kind {
  route: 'pages/team/create-team' | 'pages/team/create-team-mdt'
  teamType: TeamType
  /** Makes a loaded team ready for the steps. */
  prepare?: (team: FullTeam) => FullTeam
  fault: (team: FullTeam, context: CheckContext) => Fault | undefined
  /** Resolves with whether the server has taken the team. */
  save: (team: FullTeam) => Promise<boolean>
  /** Called when the page shows with a team, or has just loaded one. */
  onShow?: () => unknown
}

export type Wizard = ReturnType<typeof useWizard>

/**
 * The state of one step of the wizard for a team. Each step is a page of its own, so the team lives in storage until it
 * is saved.
 */
export function useWizard({ route, teamType, prepare = (team) => team, fault, save, onShow }: Kind) {
  const screen = useScreen()
  const finish = useToastAndLeave()
  const rights = useTeam()
  const mayManage = useMayManage()
  const query = useQuery(route)
  const { teamId, source } = query
  const firstStep = query.teamFromType === 'join' ? 2 : 1
  const step = Math.min(LAST_STEP, Math.max(firstStep, Math.trunc(Number(query.step)) || 1))

  const left = draftOf(teamId)
  const draft = shallowRef({ team: left?.before ?? left?.team })
  const team = computed(() => draft.value.team)
  const config = useLoader(() => readMetaData('PlatformCommonData'))
  const limits = useLoader(loadPriceLimits)
  const loader = useReply('/team/getTeamFull', () => teamId && { teamId })

  /** All members of the draft and of the stored team, so that a member who was just removed can still be named. */
  const people = () => [team.value, loader.data || undefined].flatMap(doctorsOf)
  const edits = useEdits(draft, '', {
    record: recordOf(loader, (loaded) => ({ team: editableTeam(prepare(loaded)) })),
    names: FIELD_NAMES,
    texts: {
      ...FIELD_TEXTS,
      assistantDoctor: (assistantDoctor: Assistant) =>
        assistantText({ teamId: '', teamUserList: people(), assistantDoctor }),
      supervisorUserIds: (ids: string[]) =>
        ids.flatMap((id) => people().find(({ userId }) => userId === id)?.name ?? []).join('、') ||
        (ids.length ? '暂无' : ''),
    },
    // Fields whose parts are merged one by one. `serviceProduct` holds the reception times, but also what the server
    // works out, such as the price.
    mergeByPart: ['team', 'team.serviceProduct', 'team.welcomeConfigObj'],
    mergeTogether: [
      ['isAllMemberSupervisor', 'supervisorUserIds', 'isUpdatePrevious'],
      ['chargeType', 'followupServicePrice'],
      ['isLimitFree', 'limitFreeSettingObj'],
      ['receptionAmount', 'receptionAmountYuan'],
    ],
    keyOf: ruleKey,
    mergeByEntry: ['permissions'],
  })
  if (left) draft.value = { team: left.team }

  // Leaving the wizard deletes the draft. If the app closes, the draft stays for the next visit.
  const page = usePage()
  resumeUploads(draft.value, page)
  let isTurning = false
  watch(
    () => page.place === 'gone',
    (gone) => gone && !isTurning && clearDraft(teamId),
    { flush: 'sync' },
  )

  let since = left?.since
  let submitted = left?.submitted
  /** Stores the draft, since the steps and the pages that they open share it. */
  function keep() {
    if (!teamId || !team.value || page.place === 'gone') return
    keepDraft(teamId, { team: team.value, before: edits.base.value.team, since, submitted })
  }
  watch([draft, edits.base], keep, { flush: 'sync' })

  function change(fields: TeamChange | ((team: FullTeam) => TeamChange)) {
    if (!team.value) return
    since = nowText()
    draft.value = { team: { ...team.value, ...(typeof fields === 'function' ? fields(team.value) : fields) } }
  }

  watch(
    () => loader.data,
    (loaded) => {
      if (!loaded) return
      const own = loaded.teamUserList?.find((member) => member.isCurrentUser)
      noteRole(loaded.teamId, own)
      return onShow?.()
    },
  )

  onPageShow(() => {
    if (!checkLogin() || !team.value) return
    keep()
    return onShow?.()
  })
  bus('teamUserUpdate').on(({ teamId: id, assistant }) => id === teamId && change(changeAssistant(assistant)))

  const pickDoctors = usePickerPage('selectDoctorInfo', (picks) => {
    const defaults = defaultPermissions((config.data || undefined)?.teamUserPermission)
    change((draft) => addPicks(draft, picks, defaults, (loader.data || undefined)?.teamUserList))
  })

  /** Lets the doctor pick new members. They start with the default rights, so the list of rights must have loaded. */
  const addDoctors = useSubmit(async () => {
    if (!(await rights.require('UpdateTeamUser'))) return
    if (!config.data && !(await config.reload())) return
    await screen.onTop(() =>
      pickDoctors(linkTo('pages/team/add-team-user', { id: teamId, teamType, from: 'createTeam' })),
    )
  })

  async function showSaved() {
    await screen.pickerClosed()
    await screen.onTop(() => {
      // Stays on the page if something was changed during the save.
      if (!team.value || edits.isEdited()) return screen.tellDone('保存成功')
      clearDraft(teamId)
      const { teamName, chargeType } = team.value
      return screen.replace(
        linkTo('pages/team/create-team-success', { teamName, teamId, chargeType, source }),
      )
    })
  }

  async function turnTo(target: number) {
    isTurning = true
    await screen.replace(linkTo(route, { ...query, step: target }))
    isTurning = false
  }

  /**
   * Shows the first fault, if there is one, on the step that has the field. Resolves with whether there was a fault.
   */
  async function refuse(record: FullTeam, context: CheckContext) {
    const found = fault(record, context)
    if (!found) return false
    const isOf = (earlier: number) => fault(record, { ...context, step: earlier })?.field === found.field
    const place = [1, 2].find((earlier) => earlier >= firstStep && earlier < step && isOf(earlier))
    if (place) await turnTo(place)
    showFault(found)
    return true
  }

  /**
   * Saves the team, and checks it once more before: colleagues may have changed it since the wizard was opened, above
   * all its members.
   */
  async function saveTeam(context: CheckContext) {
    submitted = unsentNoticeOf(page, { what: '团队设置', whom: team.value?.teamName })
    keep()
    const isSaved = await edits.submit(
      (sent) => !!sent.team && save(sent.team),
      async ({ team }) => !!team && !(await refuse(team, context)),
    )
    if (!isSaved) return
    submitted = undefined
    keep()
    await finish(undefined, { delay: 0, leave: showSaved })
  }

  /** Goes to another step. The way forward checks this step first, and from the last step it saves the team. */
  const goTo = useSubmit(async (target: number) => {
    // A text that is too long must be mended on this step: another one may save the team, but has no field to show the
    // text.
    if (target === step || target < firstStep || !pageTextsFit(page)) return
    if (target > step) {
      if (!team.value || (step === LAST_STEP && !mayManage.value)) return
      const bounds =
        limits.data || (hasPrice(team.value, step) ? await runCancellable(page, limits.reload) : {})
      if (bounds === undefined) return
      if (!bounds) return msg('价格范围加载失败，请重试')
      const context = { step, mayManage: mayManage.value, limits: bounds }
      if (await refuse(team.value, context)) return
      if (step === LAST_STEP) return saveTeam(context)
    }
    await turnTo(target)
  })

  const isEdited = () => !!team.value && edits.isEdited()

  return reactive({
    team,
    stored: computed(() => edits.base.value.team),
    loader,
    limits: computed(() => limits.data || undefined),
    step,
    firstStep,
    mayManage,
    isEdited,
    isUnanswered: edits.isUnanswered,
    change,
    addDoctors,
    goTo,
  })
}
