import type { Call, PagedCall, Write } from '@/common/server/endpoints'

export interface Shortcut {
  title?: string
  coverPic?: string
  /** Where the shortcut leads: "Url" to `relUrl`, and any other type to a category of the news. */
  shortcutType?: string
  /** The page that the shortcut opens: a route of the app or a web address. */
  relUrl?: string
  parentCategoryId?: string
  categoryId?: string
  /** The rank among the shortcuts: the highest number comes first. */
  sort?: number
}

export interface Banner {
  id?: string
  title?: string
  coverPic?: string
  /** The page that the banner opens: a route of the app or a web address. */
  link?: string
}

/** One kind of to-do or schedule with the number of its entries. */
export interface CountEntry {
  name?: string
  count?: number
  /** The entry's tab on its management page, counted from 1. */
  sort?: number
}

/** How many to-dos or schedule entries there are, in total and of each kind. */
export interface Counts {
  totalCount?: number
  dataTotalList?: CountEntry[]
}

/** The doctor's open to-dos by area. An area without any may be absent. */
export interface Backlog {
  /**
   * The to-dos of inquiries. `backlogState` tells whether the inquiry service is open, is not opened ("Activate"), or
   * is opened but not set up ("Filing").
   */
  consultation?: Counts & { backlogState?: 'Default' | 'Activate' | 'Filing' }
  daily?: Counts
  project?: Counts
}

export type ScheduleKind = 'BackHospital' | 'InHospital' | 'MDT'

export interface ScheduleRow {
  label?: ScheduleKind
  labelDesc?: string
  patientId?: string
  patientName?: string
  age?: number
  sexDesc?: string
  teamId?: string
  teamName?: string
  timeDesc?: string
  /** The name of the patient's plan, or what the MDT consultation is about. */
  remark?: string
  /** The ids of the patient's plan and its node. For an MDT consultation, `targetId` is the order's id. */
  targetId?: string
  subTargetId?: string
}

/** A picture that the operators push to doctors. */
export interface Material {
  id?: string
  settingId?: string
  picture?: string
  link?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/shortcut/list': PagedCall<{ channel: 'APP'; status: 'Enable' }, Shortcut>
    '/page-module/get': Call<{ code: string; pageModuleType: string }, { data?: { dataList?: Banner[][] } }>
    '/app/home/backlog': Call<object, { data?: Backlog }>
    '/app/home/schedule/count': Call<{ day: string }, { data?: Counts }>
    '/app/home/schedule': Call<{ labelType: ScheduleKind; day: string }, { list?: ScheduleRow[] }>
    '/api/message/precisePushSetting/popup': Call<object, { data?: { materiel?: Material } }>
    /** The tip about the doctor's earnings, which the home page shows as a popup. */
    '/tradeProject/popup': Call<object, { data?: { popup?: boolean; text?: string } }>
    /** Tells the server that the doctor has seen the invitation to set up MDT reception. */
    '/user/updateShowBulletBox': Write
    /** Removes the red dots from the home and "my" tabs. */
    '/user/clearHomePageOnlineConsultation': Write
    '/management-plan/patient/task/confirm-hospital': Write<{ id?: string }>
  }
}
