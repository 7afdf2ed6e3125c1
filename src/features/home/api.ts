import type { Call, PagedCall, Write } from '@/common/server/endpoints'

export interface Shortcut {
  title?: string
  coverPic?: string
  /** "Url" leads to `relUrl`; any other to a news category. */
  shortcutType?: string
  /** A route or a web address. */
  relUrl?: string
  parentCategoryId?: string
  categoryId?: string
  /** Higher comes first. */
  sort?: number
}

export interface Banner {
  id?: string
  title?: string
  coverPic?: string
  /** A route or a web address. */
  link?: string
}

export interface CountEntry {
  name?: string
  count?: number
  /** The entry's tab on its management page, counted from 1. */
  sort?: number
}

export interface Counts {
  totalCount?: number
  dataTotalList?: CountEntry[]
}

/** The doctor's open work. An area in which there is none may be absent. */
export interface Backlog {
  /** The inquiry service is open, is not opened, or is opened but not set up. */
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
  /** The plan's name, or what the MDT consultation is about. */
  remark?: string
  /** The patient's plan and its node, or the MDT order. */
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
    /** The earnings tip. */
    '/tradeProject/popup': Call<object, { data?: { popup?: boolean; text?: string } }>
    /** The doctor has seen the invitation to set up MDT reception. */
    '/user/updateShowBulletBox': Write
    /** Puts out the dots of the home and "my" tabs. */
    '/user/clearHomePageOnlineConsultation': Write
    '/management-plan/patient/task/confirm-hospital': Write<{ id?: string }>
  }
}
