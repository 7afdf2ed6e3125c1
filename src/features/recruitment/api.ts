import type { Call, PagedCall, Write } from '@/common/server/endpoints'

/** Wish lamps gained, when a patient binds to the doctor, or spent. */
export interface WishLampRecord {
  operationDesc?: string
  auditTime?: string
  score?: number
  /** The balance at the end of this row's month. */
  monthSum?: number
  /** The balance now. */
  total?: number
}

/** Points earned by inviting colleagues. */
export interface PointsRecord {
  prizeTypeDesc?: string
  createTime?: string
  amount?: number
  /** The balance at the end of this row's month. */
  monthsSum?: number
}

/** What the doctor would like for the points. */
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
  /** Both ids are the category's `code`. */
  departmentId?: string
  departmentName?: string
  positionId?: string
  positionName?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/activityInvitation/getConfig': Call<object, { data?: { rulePagePic?: string } }>
    /** The doctor's wish lamps, and whether the profile offers them. */
    '/activityInvitation/getCount': Call<object, { data?: { count?: number; showIcon?: boolean } }>
    '/activityInvitation/list': PagedCall<object, WishLampRecord>
    /** Notes a visit of the survey. */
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
    /** The wish-lamp records have explained themselves once. */
    laxinRecordPage: boolean
  }
}
