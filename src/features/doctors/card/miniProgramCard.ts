import { settings } from '@/platform/settings'
import type { ShareContent } from '@/platform/share'
import type { OlderRecord } from '../api'

/** Which build of the patients' mini-program a test environment opens. All other environments open the released one. */
const BUILD_TYPES: Partial<Record<string, 1 | 2>> = { LOCAL: 1, DEV: 1, UAT: 2 }

/** The card that opens the doctor's page in the patients' WeChat mini-program. */
export function miniProgramCard(doctor: OlderRecord, teamId: string, env: string): ShareContent {
  const doctorPage = `/pages/doctor?doctorId=${doctor.id ?? ''}&teamId=${teamId}`
  const path = `/pages/home?redirect=${encodeURIComponent(doctorPage)}`
  return {
    type: 'miniProgram',
    title: doctor.name ?? '',
    imageUrl: doctor.headImg,
    miniProgram: { id: settings.miniProgramId, path, webUrl: `/#/${path}`, type: BUILD_TYPES[env] ?? 0 },
  }
}
