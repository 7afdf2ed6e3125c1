import type { Call, PagedCall } from '@/common/server/endpoints'
import type { ServiceProduct } from '@/common/team'
import type { Physician } from '@/common/user'
import type { ClinicHours } from '@/features/doctors/clinicHours'

export interface PhysicianIntro extends Physician {
  userId?: string
  headImgCircle?: string
  headPic?: string
  /** The doctor's personal inquiry service. */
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
  /** The lead first. */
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
    /** `totalCount`: all the clinics that the doctor may recommend, whatever the keyword. */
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
    /** Something waits in storage for the chat, which sends it and says whether that succeeded. */
    sendMsg: object
  }
}
