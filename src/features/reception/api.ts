import type { Call, Write } from '@/common/server/endpoints'
import type { TeamType } from '@/common/team'
import type { SubOption } from '@/components/fields/choice'
import type { TimeRange } from '@/components/popups/timeRange'
import type { ClinicHours } from '@/features/doctors/clinicHours'

/** Days and hours as they are edited and sent. The server gives them back as `ClinicHours`. */
export interface Hours {
  /** A value of `popList`; 0 is the custom period. */
  receptionPeriodType: number | null
  receptionPeriodDate: SubOption[] | null
  receptionPeriodTime: Partial<TimeRange> & { showWeek?: string; showAllTime?: string }
}

/** The doctor's personal clinic. Without an `id` it does not exist yet. */
export interface ClinicModel extends Hours {
  id: string
  teamName: string
  teamType: TeamType
  /** Shown as "擅长疾病", and `specialty` as "个人介绍". Stored clinics rely on that. */
  intro: string
  specialty: string
  receiptInquiry: boolean
  /** Digits, as typed. */
  receiptInquiryAmountYuan: string
}

/** The doctor's settings in one MDT clinic. Fields that are not listed here are sent back unchanged. */
export interface MdtSetting {
  id?: string
  teamName?: string
  roleDesc?: string
  /** In fen. */
  receptionAmount?: number
}

export interface MdtRow extends MdtSetting {
  /** Digits, as typed. */
  receptionAmountYuan: string
}

interface FollowupTerms {
  /** Yuan a month. */
  amount?: number
  isEnable?: boolean
  /** In hours. */
  replyTime?: number
  /** JSON text of a list. */
  remindType?: string
  remindSkipHolidays?: boolean
  showReplyTimeTips?: boolean
  enableRenewal?: boolean | null
  enableRenewalAutoConfirm?: boolean | null
}

export interface FollowupSetting extends FollowupTerms, ClinicHours {
  remindTypeDesc?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/team/userSetting/getByUserId': Call<{ teamType: 'Consultation' }, { data?: MdtSetting[] }>
    '/team/userSetting/updateByUserId': Write<{ teamUserSetting: MdtRow[] }>
    '/physicianReception/followupSetting/get': Call<object, { data?: FollowupSetting }>
    '/physicianReception/followupSetting': Write<FollowupTerms & Hours>
  }
}

declare module '@/common/team' {
  interface Team extends ClinicHours {
    /** Whether the clinic has texts of its own. Otherwise it shows the doctor's. */
    isManualUpdateTeamInfo?: boolean
  }
}

declare module '@/common/server/metaData' {
  interface MetaData {
    /** `content` is the address of a picture of the price table. */
    PriceAnnouncement: { doctor?: { subTitle?: string; content?: string } }
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** 1 once a filed doctor has been told that the filing is complete. */
    isRecordComplete: number
  }
}
