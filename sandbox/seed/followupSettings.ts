import type { Team } from '@/common/team'
import type { FollowupSetting } from '@/features/reception/api'
import { parseJson } from '../engine/json'
import { table, type World } from '../world'

/** Each doctor's terms for the follow-up package. They also apply to the paid care group that the doctor leads. */
export const followupSettingsIn = table((): Record<string, FollowupSetting | undefined> => ({
  doctor: { amount: 199, isEnable: true, replyTime: 4, remindType: '["Message"]', enableRenewal: false },
}))

/** The lead doctor's terms for the follow-up package, in the fields that a care group has for them. */
export function packageTerms(world: World, leadId = ''): Partial<Team> {
  const { amount, replyTime, remindType } = followupSettingsIn(world)[leadId] ?? {}
  return {
    followupServicePrice: amount,
    replyTime,
    remindTypeObj: remindType ? parseJson<string[]>(remindType) : undefined,
  }
}
