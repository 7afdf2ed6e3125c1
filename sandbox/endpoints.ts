import type { Path } from '@/common/server/endpoints'
import { account } from './account'
import { adverseEvents } from './adverseEvents'
import { answers } from './answers'
import { appReports } from './appReports'
import { articles } from './articles'
import { bills } from './bills'
import { captcha } from './captcha'
import { categoriesOf } from './categories'
import { chatActions } from './chat/actions'
import { chatMessages } from './chat/messages'
import { patientSide } from './chat/patientSide'
import { chatRooms } from './chat/rooms'
import { checkIns } from './checkIns'
import { dataManager } from './dataManager'
import { doctors } from './doctors'
import { faults } from './engine/faults'
import { evaluations } from './evaluations'
import { favorites } from './favorites'
import { forms } from './forms'
import { home } from './home'
import { meetingFiles } from './meetings/files'
import { meetings } from './meetings/meetings'
import { broadcasts } from './messages/broadcasts'
import { messageCentre } from './messages/centre'
import { search } from './messages/search'
import { summaries } from './messages/summaries'
import { systemMessages } from './messages/system'
import { metaDataOf } from './metaData'
import { objectStore } from './objectStore'
import { consultations } from './orders/consultations'
import { orderCounts } from './orders/counts'
import { inquiries } from './orders/inquiries'
import { packages } from './orders/packages'
import { orvena } from './orvena'
import { patientGroups } from './patientGroups'
import { patientOverview } from './patientPage/overview'
import { teamStatistics } from './patientPage/statistics'
import { patients } from './patients'
import { patientStats } from './patientStats'
import { payment } from './payment'
import { issuedPlans } from './plans/issued'
import { plans } from './plans/plans'
import { prescriptions } from './prescriptions'
import { reception } from './reception'
import { records } from './records'
import { recruitment } from './recruitment'
import { reminders } from './reminders'
import { replyTemplates } from './replyTemplates'
import { research } from './research'
import { screening } from './screening'
import type { Module } from './serve'
import { signIn } from './signIn'
import { signing } from './signing'
import { socket } from './socket'
import { teachingTags } from './teachingTags'
import { teamEditing } from './teams/editing'
import { recommending } from './teams/recommending'
import { teamSettings } from './teams/settings'
import { teams } from './teams/teams'
import { todos } from './todos'
import { transfers } from './transfers'
import { unread } from './unread'
import { updates } from './updates'
import { users } from './users'
import { videoMeeting } from './videoMeeting/room'
import { viewers } from './viewers'
import { warnings } from './warnings'
import { yearEndReport } from './yearEndReport'

// The sandbox's modules, one a line and in the order of the alphabet.
// prettier-ignore
const features = [
  account,
  adverseEvents,
  answers,
  appReports,
  articles,
  bills,
  broadcasts,
  captcha,
  chatActions,
  chatMessages,
  chatRooms,
  checkIns,
  consultations,
  dataManager,
  doctors,
  evaluations,
  faults,
  favorites,
  forms,
  home,
  inquiries,
  issuedPlans,
  meetingFiles,
  meetings,
  messageCentre,
  objectStore,
  orderCounts,
  orvena,
  packages,
  patientGroups,
  patientOverview,
  patients,
  patientSide,
  patientStats,
  payment,
  plans,
  prescriptions,
  reception,
  recommending,
  records,
  recruitment,
  reminders,
  replyTemplates,
  research,
  screening,
  search,
  signIn,
  signing,
  socket,
  summaries,
  systemMessages,
  teachingTags,
  teamEditing,
  teams,
  teamSettings,
  teamStatistics,
  todos,
  transfers,
  unread,
  updates,
  users,
  videoMeeting,
  viewers,
  warnings,
  yearEndReport,
] as const

const all = [...features, metaDataOf(features), categoriesOf(features)] as const

export const modules: readonly Module[] = all

type Joined<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never

/** The controls of all modules, by name: what tests and the page `/sandbox/` can make happen. */
export type Controls = Joined<NonNullable<(typeof all)[number]['controls']>>

type NoneOf<Paths extends 'a path that a module above serves'> = Paths

/**
 * @public Fails the type check when the app declares a call that no module of the sandbox serves, and names its path.
 */
export type Unserved = NoneOf<Exclude<Path, keyof Joined<(typeof all)[number]['handlers']>>>
