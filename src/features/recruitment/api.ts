import type { Call, PagedCall, Write } from '@/common/server/endpoints'

/** A change in the doctor's wish lamps, which are gained when a patient binds to the doctor, and can be spent. */
export interface WishLampRecord {
  operationDesc?: string
  auditTime?: string
  score?: number
  /** How many wish lamps the doctor had at the end of the month of this change. */
  monthSum?: number
  /** How many wish lamps the doctor has now. */
  total?: number
}

/** A change in the points that the doctor earns by inviting colleagues. */
export interface PointsRecord {
  prizeTypeDesc?: string
  createTime?: string
  amount?: number
  /** How many points the doctor had at the end of the month of this change. */
  monthsSum?: number
}

/** The doctor's answer to the survey about what the points should buy. */
export interface GiftConversionIntent {
  /** The numbers of the chosen options, joined by ",". */
  optionValue?: string
  other?: string
}

export interface InvitationRegistration {
  invitationCode: string
  qrCodeId: string
  trackingId: string
  activityType: 'physicianInviteNew'
  userType: 'Doctor'
  name: string
  careSiteName: string
  phoneNo: string
  captcha: string
  consent: boolean
  /** The `code` of the department's category, as `positionId` is that of the job title. */
  departmentId?: string
  departmentName?: string
  positionId?: string
  positionName?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/activityInvitation/getConfig': Call<object, { data?: { rulePagePic?: string } }>
    /** The number of the doctor's wish lamps, and whether the profile offers them. */
    '/activityInvitation/getCount': Call<object, { data?: { count?: number; showIcon?: boolean } }>
    '/activityInvitation/list': PagedCall<object, WishLampRecord>
    /** Tells the server that the doctor has opened the survey about the points. */
    '/activityGiftConversion/record': Write
    '/activityGiftConversion/read': Call<object, { data?: GiftConversionIntent }>
    '/activityGiftConversion/create': Write<GiftConversionIntent>
    '/activity/invitation/list': PagedCall<object, PointsRecord>
    '/activity/invitation/inviterInfo': Call<
      { invitationCode: string; qrCodeId: string },
      { data?: { name?: string; trackingId?: string } }
    >
    '/activity/invitation/saveInvitationRelation': Write<
      InvitationRegistration,
      { data?: { userId?: string; isRegister?: boolean } }
    >
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** Whether the page with the wish-lamp records has shown its explanation, which comes only once. */
    laxinRecordPage: boolean
  }
}
