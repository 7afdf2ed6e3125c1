import type { AssistantDoctorType, AssistantTitleType } from '@/common/team'
import type { Assistant, TeamMember } from './api'

const TITLES: { value: AssistantTitleType; name: string }[] = [
  { value: 'Assistant', name: '医助' },
  { value: 'Expert', name: '领衔专家' },
  { value: 'MySelf', name: '本人' },
]

/** The titles under which the assistant can write to patients. Only a member of the team can write as themselves. */
export const assistantTitles = (kind?: AssistantDoctorType) =>
  TITLES.filter(({ value }) => kind === 'Team' || value !== 'MySelf')

export interface AssistantChoice {
  kind?: AssistantDoctorType
  title?: AssistantTitleType
  doctor?: TeamMember
  permissions: string[]
}

export function assistantFault({ kind, title, doctor }: AssistantChoice) {
  if (!kind) return '请选择医助'
  if (!title) return '请先选择头衔'
  if (kind === 'Team' && !doctor) return '请选择一位团队成员'
}

/** The assistant's record to save: the loaded one with the doctor's choice written into it. */
export function assistantRecord(
  loaded: Assistant,
  { kind, title, doctor, permissions }: AssistantChoice,
  lead: Pick<TeamMember, 'userId' | 'name'>,
): Assistant {
  const member = kind === 'Team' ? doctor : undefined
  const speaker = title === 'Expert' ? lead : member
  const own: Assistant = member
    ? { permissions: null, permissionsDesc: null, userId: member.userId, title: member.title }
    : {
        permissions,
        role: ['AssistantDoctor'],
        ...(loaded.assistantDoctorType === 'Team' && { userId: null }),
      }
  return {
    ...loaded,
    ...own,
    assistantDoctorType: kind,
    assistantDoctorTypeDesc: loaded.assistantDoctorType === kind ? loaded.assistantDoctorTypeDesc : undefined,
    assistantTitleType: title,
    extData: {
      handleUserId: speaker?.userId ?? '',
      handleUserName: speaker?.name ?? '',
      assistantTitleType: title,
    },
  }
}

/** The numbers by which analytics knows a change from one kind of assistant to another. */
export const CHANGE_TYPES = {
  Team: { Platform: 2, Team: 4 },
  Platform: { Platform: '', Team: 3 },
} satisfies Record<AssistantDoctorType, Record<AssistantDoctorType, number | ''>>
