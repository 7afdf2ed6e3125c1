import { computed, reactive, ref } from 'vue'
import { toggled } from '@/common/lists'
import type { Physician } from '@/common/user'
import { msg } from '@/runtime/toast'

export interface Supervisor extends Pick<
  Physician,
  'name' | 'positionName' | 'careSiteName' | 'departmentName' | 'headImg'
> {
  userId?: string
  headImgCircle?: string
  isSupervisor?: boolean
}

/** Who supervises, as the server tells it of a team or of one patient's room. */
export interface SupervisorSetting {
  /** True: every member; false: the marked ones; else nobody is set. */
  isAllMemberSupervisor?: boolean | null
  supervisorUserList?: Supervisor[]
}

export interface SupervisorChange {
  isAllMemberSupervisor: boolean | null
  supervisorUserIds: string[]
}

/** Empty text while nobody is set. */
export function supervisorText({ isAllMemberSupervisor, supervisorUserList = [] }: SupervisorSetting) {
  if (isAllMemberSupervisor) return '全员'
  const chosen = isAllMemberSupervisor === false ? supervisorUserList.filter((one) => one.isSupervisor) : []
  return chosen.map(({ name }) => name).join('、')
}

/** The choice between "all members" and chosen ones, while it is being made. */
export function useSupervisorChoice() {
  const isAll = ref<boolean | null>(null)
  const doctors = ref<Supervisor[]>([])
  const marked = ref<Supervisor['userId'][]>([])
  /** The doctor has changed something since `start`. */
  const isTouched = ref(false)

  /** `unsaved` is a change that was begun earlier. */
  function start(
    { isAllMemberSupervisor, supervisorUserList = [] }: SupervisorSetting = {},
    unsaved?: SupervisorChange,
  ) {
    isAll.value = (unsaved ? unsaved.isAllMemberSupervisor : isAllMemberSupervisor) ?? null
    isTouched.value = !!unsaved
    doctors.value = supervisorUserList
    marked.value =
      unsaved?.supervisorUserIds ??
      supervisorUserList.filter((one) => one.isSupervisor).map(({ userId }) => userId)
  }

  /** Choosing the ticked option unticks it. */
  function choose(all: boolean) {
    if (all || isAll.value === false) marked.value = []
    isAll.value = isAll.value === all ? null : all
    isTouched.value = true
  }

  const isMarked = ({ userId }: Supervisor) => marked.value.includes(userId)

  function toggle({ userId }: Supervisor) {
    marked.value = toggled(marked.value, userId)
    isTouched.value = true
  }

  const change = computed<SupervisorChange>(() => ({
    isAllMemberSupervisor: isAll.value,
    supervisorUserIds:
      isAll.value === false ? doctors.value.filter(isMarked).flatMap(({ userId }) => userId ?? []) : [],
  }))

  /** Whether `change` can be saved. Says why not. */
  function check() {
    const isComplete = isAll.value !== false || change.value.supervisorUserIds.length > 0
    if (!isComplete) msg('请选择一位团队成员')
    return isComplete
  }

  return reactive({ isAll, isTouched, doctors, change, start, choose, isMarked, toggle, check })
}
