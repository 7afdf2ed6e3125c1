import { computed, reactive, shallowRef, watch } from 'vue'
import { readMetaData } from '@/common/metaData'
import { keepTeamRole } from '@/common/permissions'
import { checkLogin } from '@/common/signIn'
import { storage } from '@/common/storage'
import { useGlobalEvent } from '@/composables/useEvent'
import { useLooseLoader, useLooseReply } from '@/composables/useLooseLoader'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { onPageShow } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import { useQuery } from '@/urls/useQuery'
import type { FullTeam } from '../api'
import { mayManage } from '../members'
import type { Situation } from './checks'
import {
  addPicks,
  changeAssistant,
  changeMember,
  clearDraft,
  defaultPermissions,
  draftOf,
  type TeamChange,
} from './draft'

export const LAST_STEP = 3

interface Kind {
  route: 'pages/team/create-team' | 'pages/team/create-team-mdt'
  /** Makes a loaded team ready for the steps. */
  prepare?: (team: FullTeam) => FullTeam
  fault: (team: FullTeam, situation: Situation) => string | undefined
  /** Resolves with whether the server has taken the team. */
  save: (team: FullTeam) => Promise<boolean>
  /** The page shows with a team, or has just got its first. */
  onShow?: () => unknown
}

export type Wizard = ReturnType<typeof useWizard>

/** One step of a wizard. Each step is a page of its own, so the team lives in storage until it is saved. */
export function useWizard({ route, prepare = (team) => team, fault, save, onShow }: Kind) {
  const screen = useScreen()
  const query = useQuery(route)
  const { teamId, source } = query
  const firstStep = query.teamFromType === 'join' ? 2 : 1
  const step = Math.min(LAST_STEP, Math.max(firstStep, Math.trunc(Number(query.step)) || 1))

  const team = shallowRef(draftOf(teamId))
  const config = useLooseLoader(() => readMetaData('PlatformCommonData'))
  const limits = useLooseLoader(() => readMetaData('inquiryAmountSetting'))
  const loader = useLooseReply('/team/getTeamFull', () => teamId && { teamId })
  let isSaved = false

  function keep(record: FullTeam) {
    team.value = record
    if (!isSaved) storage.set('create-team', record)
  }

  function change(fields: TeamChange | ((team: FullTeam) => TeamChange)) {
    if (team.value) keep({ ...team.value, ...(typeof fields === 'function' ? fields(team.value) : fields) })
  }

  watch(
    () => loader.data,
    (loaded) => {
      if (!loaded) return
      const draft = team.value
      if (!draft) clearDraft()
      keepTeamRole(loaded.teamUserList?.find((member) => member.isCurrentUser))
      keep({ ...prepare(loaded), ...draft })
      if (!draft) onShow?.()
    },
  )

  onPageShow(() => {
    if (!checkLogin() || !team.value) return
    const picks = storage.take('selectDoctorInfo')
    if (picks) change((draft) => addPicks(draft, picks, defaultPermissions(config.data?.teamUserPermission)))
    onShow?.()
  })

  useGlobalEvent('teamUserUpdate', (record) => change(changeAssistant(record)))
  useGlobalEvent('teamPermission', ({ userId, permissions }) =>
    change((draft) => changeMember(draft, userId, { permissions })),
  )

  async function finish(record: FullTeam) {
    if (!(await save(record))) return
    isSaved = true
    clearDraft()
    const { teamName, chargeType } = record
    await screen.replace(linkTo('pages/team/create-team-success', { teamName, teamId, chargeType, source }))
  }

  /** Going on checks this step first; going on from the last one saves. */
  const goTo = useSubmit(async (target: number) => {
    if (target === step || target < firstStep) return
    if (target > step) {
      if (!team.value || (step === LAST_STEP && !mayManage())) return
      const text = fault(team.value, { step, source, mayManage: mayManage(), limits: limits.data })
      if (text) return msg(text)
      if (step === LAST_STEP) return finish(team.value)
    }
    await screen.replace(linkTo(route, { ...query, step: target }))
  })

  return reactive({ team, loader, limits: computed(() => limits.data), step, firstStep, change, goTo })
}
