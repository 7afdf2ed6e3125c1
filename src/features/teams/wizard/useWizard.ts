import { computed, reactive, shallowRef, watch } from 'vue'
import { readMetaData } from '@/common/metaData'
import { noteRole } from '@/common/permissions'
import { checkLogin } from '@/common/signIn'
import { storage } from '@/common/storage'
import type { TeamType } from '@/common/team'
import { useGlobalEvent } from '@/composables/useEvent'
import { useFinish } from '@/composables/useFinish'
import { useHandOver } from '@/composables/useHandOver'
import { useLoader, useReply } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { onPageShow } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import { useQuery } from '@/urls/useQuery'
import type { FullTeam } from '../api'
import { useMayManage } from '../members'
import { loadPriceLimits } from '../priceLimits'
import type { Situation } from './checks'
import { addPicks, changeAssistant, clearDraft, defaultPermissions, draftOf, type TeamChange } from './draft'

export const LAST_STEP = 3

interface Kind {
  route: 'pages/team/create-team' | 'pages/team/create-team-mdt'
  teamType: TeamType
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
export function useWizard({ route, teamType, prepare = (team) => team, fault, save, onShow }: Kind) {
  const screen = useScreen()
  const finish = useFinish()
  const rights = useTeam()
  const mayManage = useMayManage()
  const query = useQuery(route)
  const { teamId, source } = query
  const firstStep = query.teamFromType === 'join' ? 2 : 1
  const step = Math.min(LAST_STEP, Math.max(firstStep, Math.trunc(Number(query.step)) || 1))

  const team = shallowRef(draftOf(teamId))
  const config = useLoader(() => readMetaData('PlatformCommonData'))
  const limits = useLoader(loadPriceLimits)
  const loader = useReply('/team/getTeamFull', () => teamId && { teamId })

  function keep(record: FullTeam) {
    team.value = record
    storage.set('create-team', record)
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
      noteRole(
        loaded.teamId,
        loaded.teamUserList?.find((member) => member.isCurrentUser),
      )
      keep({ ...prepare(loaded), ...draft })
      if (!draft) onShow?.()
    },
  )

  onPageShow(() => {
    if (!checkLogin() || !team.value) return
    // A link may have opened another team's wizard above, and with it another draft.
    keep(team.value)
    return onShow?.()
  })
  useGlobalEvent('teamUserUpdate', (record) => change(changeAssistant(record)))

  const pickDoctors = useHandOver('selectDoctorInfo', (picks) => {
    const defaults = defaultPermissions((config.data || undefined)?.teamUserPermission)
    change((draft) => addPicks(draft, picks, defaults, (loader.data || undefined)?.teamUserList))
  })

  /** A new member starts with the catalogue's default rights, so nobody is picked before it has come. */
  const addDoctors = useSubmit(async () => {
    if (!(await rights.require('UpdateTeamUser'))) return
    if (!config.data && !(await config.reload())) return
    await screen.onTop(() =>
      pickDoctors(linkTo('pages/team/add-team-user', { id: teamId, teamType, from: 'createTeam' })),
    )
  })

  async function showSaved(record: FullTeam) {
    await screen.pickerClosed()
    await screen.onTop(() => {
      // What was changed during the save is still unsaved.
      if (team.value !== record) return msg('保存成功')
      clearDraft()
      const { teamName, chargeType } = record
      return screen.replace(
        linkTo('pages/team/create-team-success', { teamName, teamId, chargeType, source }),
      )
    })
  }

  /** Going on checks this step first; going on from the last one saves. */
  const goTo = useSubmit(async (target: number) => {
    if (target === step || target < firstStep) return
    if (target > step) {
      if (!team.value || (step === LAST_STEP && !mayManage.value)) return
      const bounds = limits.data || (await limits.reload())
      if (!bounds) return
      const text = fault(team.value, { step, mayManage: mayManage.value, limits: bounds })
      if (text) return msg(text)
      if (step === LAST_STEP) {
        const record = team.value
        return (await save(record)) && finish(undefined, { delay: 0, leave: () => showSaved(record) })
      }
    }
    await screen.replace(linkTo(route, { ...query, step: target }))
  })

  /** Something is not saved yet. */
  function isEdited() {
    const stored = loader.data && prepare(loader.data)
    return mayManage.value && !!stored && JSON.stringify(team.value) !== JSON.stringify(stored)
  }

  return reactive({
    team,
    loader,
    limits: computed(() => limits.data || undefined),
    step,
    firstStep,
    mayManage,
    isEdited,
    change,
    addDoctors,
    goTo,
  })
}
