import type { Call, PagedCall } from '@/common/server/endpoints'
import type { ServiceProduct } from '@/common/team'
import type { Physician } from '@/common/user'
import type { ClinicHours } from '@/features/doctors/clinicHours'

export interface PhysicianIntro extends Physician {
  userId?: string
  headImgCircle?: string
  headPic?: string
  /** The doctor's personal clinic: its hours, its price and whether it is open. */
  physicianIntroVOFor1v1?: ClinicHours & { amountYuan?: number | string; teamId?: string; isOpen?: boolean }
}

export interface InquiryDoctor extends PhysicianIntro {
  id: string
  userId: string
  teamName?: string
}

export interface MdtClinic {
  id: string
  teamName?: string
  specialty?: string
  intro?: string
  serviceProduct?: ServiceProduct & { servicePriceYuan?: number | string; receptionTypeDesc?: string }
  /** The clinic's doctors, the lead doctor first. */
  teamUserList?: { physician?: PhysicianIntro }[]
}

/** A clinic or a doctor that the chat is to send as a card. */
export interface Recommendation {
  /** The clinic's team id, or the doctor's user id. */
  id: string
  title?: string
}

type ClinicCall = Call<{ teamId?: string; tradeId?: string }, { data?: MdtClinic }>

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /** `totalCount` is how many clinics the doctor may recommend. It may count only those that match the keyword. */
    '/team/mdtList': PagedCall<never, MdtClinic, { totalCount?: number }, { keyWord: string }>
    '/team/mdt/detailByTeamId': ClinicCall
    '/team/mdt/detailByTradeId': ClinicCall
    '/physician/get1v1InquiryListByTeamId': PagedCall<
      never,
      InquiryDoctor,
      object,
      { keyWord: string; teamId: string }
    >
    '/physician/getPhysicianIntroByUserId': Call<{ userId: string }, { data?: PhysicianIntro }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    MDT_recommend: Recommendation[]
    '1v1_recommend': Recommendation[]
  }
}

declare module '@/common/events' {
  interface Events {
    /**
     * An event: what the doctor has picked for a patient, such as clinics or articles, waits in storage, and the chat
     * is to send it.
     */
    sendMsg: object
  }
}
