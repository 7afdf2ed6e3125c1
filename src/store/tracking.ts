import type { MinorWrite } from '@/common/server/endpoints'
import { getAppVersion } from '@/common/server/environment'
import { request } from '@/common/server/httpClient'
import { hasAcceptedPrivacy } from '@/common/server/session'
import { storage } from '@/common/storage'
import type { Physician } from '@/common/user'
import { systemInfo } from '@/platform/system'

type FunnelStep = 'LaunchApp' | 'ChooseIdentity' | 'SubmitAudit'

interface RegisterRecord {
  eventType: FunnelStep
  trackingId: string
  userId?: string
  deviceBrand: string
  deviceModel: string
  isRegister: boolean | ''
}

interface Invitation {
  eventType: 'Invite'
  /** How the doctor sent the invitation: to a WeChat chat, to the timeline, or as a picture saved to the album. */
  sendType: 'Friend' | 'Circle' | 'Pictures'
}

interface InvitationRecord extends Invitation {
  sendTime: number
  userId?: string
  physicianName?: string
  physicianCareSiteName?: string
  physicianDepartmentName?: string
  physicianPositionName?: string
  qrCodeId?: string
  invitationCode?: string
  deviceBrand: string
  deviceModel: string
  systemVersion: string
  appVersion: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/data/tracking/addPhysicianRegisterRecord': MinorWrite<
      { model: RegisterRecord },
      { trackingId?: string }
    >
    '/data/tracking/addPhysicianPullNewRecord': MinorWrite<
      InvitationRecord | { eventType: 'Download'; newUserId?: string }
    >
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    trackingId: string
  }
}

// Whether a call for the tracking id is under way. At the first start, launch and the sign-in screen both ask for one.
let registering = false

/**
 * Records how far a new doctor has come between installation and certification. The installation itself is recorded
 * once, after the first sign-in.
 */
export async function addPhysicianRegisterRecord(step: { eventType: FunnelStep; isRegister?: boolean }) {
  const { eventType, isRegister = '' } = step
  const trackingId = storage.get('trackingId') ?? ''
  if (eventType === 'LaunchApp' && (trackingId || registering || !hasAcceptedPrivacy())) return undefined
  registering = true
  const { brand: deviceBrand, model: deviceModel } = systemInfo()
  const userId = storage.get('userInfo')?.id
  const reply = await request('/data/tracking/addPhysicianRegisterRecord', {
    model: { eventType, trackingId, userId, deviceBrand, deviceModel, isRegister },
  }).finally(() => (registering = false))
  if (reply.success && reply.trackingId && !storage.get('trackingId'))
    storage.set('trackingId', reply.trackingId)
  return reply
}

/** Records that the doctor invited a colleague. */
export async function addVisiteEventPoints(invitation: Invitation & { physician?: Physician }) {
  const user = storage.get('userInfo')
  const physician = invitation.physician ?? user?.physician
  if (!user || !physician) return undefined
  const { brand, model, system } = systemInfo()
  return request('/data/tracking/addPhysicianPullNewRecord', {
    eventType: invitation.eventType,
    sendType: invitation.sendType,
    sendTime: Date.now(),
    userId: user.id,
    physicianName: physician.name,
    physicianCareSiteName: physician.careSiteName,
    physicianDepartmentName: physician.departmentName,
    physicianPositionName: physician.positionName,
    qrCodeId: physician.qrCodeId,
    invitationCode: physician.invitationCode,
    deviceBrand: brand,
    deviceModel: model,
    systemVersion: system,
    appVersion: getAppVersion(),
  })
}
