import type { Call, Write } from '@/common/server/endpoints'
import type { TeamType } from '@/common/team'
import type { SubOption } from '@/components/fields/choice'
import type { TimeRange } from '@/components/popups/timeRange'
import type { ClinicHours } from '@/features/doctors/clinicHours'

/**
 * The days and hours at which a doctor receives patients, as they are edited and sent. The server gives them back as
 * `ClinicHours`.
 */
export interface Hours {
  /** Which days, as a value of `popList`, such as every day; 0 stands for chosen weekdays. */
  receptionPeriodType: number | null
  receptionPeriodDate: SubOption[] | null
  receptionPeriodTime: Partial<TimeRange> & { showWeek?: string; showAllTime?: string }
}

/** The doctor's personal clinic. Without an `id` it does not exist yet. */
export interface ClinicModel extends Hours {
  id: string
  teamName: string
  teamType: TeamType
  /** The text under "擅长疾病"; the one under "个人介绍" is `specialty`. Stored clinics rely on that. */
  intro: string
  specialty: string
  receiptInquiry: boolean
  /** The price of an inquiry in yuan: digits, as typed. */
  receiptInquiryAmountYuan: string
}

/** The doctor's settings in one MDT clinic. Fields that are not listed here are sent back unchanged. */
export interface MdtSetting {
  id?: string
  teamName?: string
  roleDesc?: string
  /** The price that the doctor asks in this clinic, in fen. */
  receptionAmount?: number
}

/** The doctor's settings in one MDT clinic, as a row of the form. */
export interface MdtRow extends MdtSetting {
  /** The price in yuan: digits, as typed. */
  receptionAmountYuan: string
}

interface FollowupTerms {
  /** The price of the follow-up package, in yuan a month. */
  amount?: number
  isEnable?: boolean
  /** The hours within which the doctor promises to reply. */
  replyTime?: number
  /** How the doctor is reminded to reply: the JSON text of a list. */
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
    /** The price table that doctors can look up. `content` is the address of its picture. */
    PriceAnnouncement: { doctor?: { subTitle?: string; content?: string } }
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** 1 once a filed doctor has been told that the filing is complete. */
    isRecordComplete: number
  }
}
