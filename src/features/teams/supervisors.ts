import { computed, reactive } from 'vue'
import { distinctColleagueName } from '@/common/namesakes'
import { abortRequest, ignoreNetworkError, request } from '@/common/server/httpClient'
import type { Physician } from '@/common/user'
import { recordOf } from '@/composables/useForm'
import type { Loader } from '@/composables/useLoader'

export interface Supervisor extends Pick<
  Physician,
  'name' | 'positionName' | 'careSiteName' | 'departmentName' | 'headImg'
> {
  userId?: string
  headImgCircle?: string
  isSupervisor?: boolean
}

/** The supervisors of a team or of one patient, as the server sends them. */
export interface SupervisorSetting {
  /** Who is a supervisor. True: every member. False: the marked members. Otherwise nobody. */
  isAllMemberSupervisor?: boolean | null
  supervisorUserList?: Supervisor[]
}

export interface SupervisorChange {
  isAllMemberSupervisor: boolean | null
  supervisorUserIds: string[]
}

const namesIn = (doctors: Supervisor[], isChosen: (doctor: Supervisor) => unknown) =>
  doctors
    .filter(isChosen)
    .map((doctor) => distinctColleagueName(doctor, doctors))
    .join('、')

/** The names of the supervisors. Empty if there are none. */
export function supervisorText({ isAllMemberSupervisor, supervisorUserList = [] }: SupervisorSetting) {
  if (isAllMemberSupervisor) return '全员'
  return isAllMemberSupervisor === false ? namesIn(supervisorUserList, (one) => one.isSupervisor) : ''
}

const SETTING = '/team/supervisorSetting/get'
const PATIENCE_MS = 5000

/**
 * The doctors to whom a patient who joins the team will write: "默认主管医生：林知远". Empty if the request fails or takes too
 * long.
 */
export async function defaultSupervisorText(teamId = '') {
  const options = { showLoading: true, showError: false }
  const timer = setTimeout(() => abortRequest({ url: SETTING }), PATIENCE_MS)
  const reply = await request(SETTING, { teamId }, options).catch(ignoreNetworkError)
  clearTimeout(timer)
  return reply?.success && reply.data ? `默认主管医生：${supervisorText(reply.data) || '暂无'}` : ''
}

interface Draft {
  isAll: boolean | null
  marked: Pick<Supervisor, 'userId'>[]
}

const draftOf = ({ isAllMemberSupervisor = null, supervisorUserList = [] }: SupervisorSetting): Draft => ({
  isAll: isAllMemberSupervisor,
  marked: supervisorUserList.filter((one) => one.isSupervisor).map(({ userId }) => ({ userId })),
})

/** The state of a form that chooses the supervisors: all members, or single ones. `options` are for `useForm`. */
export function useSupervisorChoice(setting: Loader<SupervisorSetting>) {
  const draft = reactive(draftOf({}))
  const doctors = computed(() => (setting.data && setting.data.supervisorUserList) || [])
  const isMarked = ({ userId }: Supervisor) => draft.marked.some((one) => one.userId === userId)

  /** Selects all members or single ones. Selecting the same option again clears it. */
  function choose(all: boolean) {
    if (all || draft.isAll === false) draft.marked = []
    draft.isAll = draft.isAll === all ? null : all
  }

  function toggle({ userId }: Supervisor) {
    const others = draft.marked.filter((one) => one.userId !== userId)
    draft.marked = others.length < draft.marked.length ? others : [...others, { userId }]
  }

  const change = computed<SupervisorChange>(() => ({
    isAllMemberSupervisor: draft.isAll,
    supervisorUserIds:
      draft.isAll === false ? doctors.value.filter(isMarked).flatMap(({ userId }) => userId ?? []) : [],
  }))

  const options = {
    record: recordOf(setting, draftOf),
    // Ticks of two colleagues are united. Between two options the doctor decides, and reads who is ticked there.
    mergeTogether: [['isAll', 'marked']],
    mergeSubject: 'isAll',
    names: { isAll: '主管医生', marked: '主管医生' },
    texts: {
      isAll: (isAll: boolean | null) => (isAll === null ? '不指定' : isAll ? '全员' : ''),
      marked: (marked: Draft['marked']) =>
        namesIn(doctors.value, ({ userId }) => marked.some((one) => one.userId === userId)),
    },
    // Checks that a supervisor is left. After a merge there may be none: two doctors may each have removed one of the
    // last two.
    faultOf: ({ isAll }: Draft) =>
      isAll === false && !change.value.supervisorUserIds.length
        ? { field: 'supervisors', text: '请选择一位团队成员' }
        : undefined,
  }

  return reactive({ draft, doctors, change, choose, isMarked, toggle, options })
}
