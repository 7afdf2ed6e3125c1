import { readReminder } from '@/features/meetings/editor/reminders'
import { MEETING, meetingFilesIn } from '../../sandbox/seed/meetings'
import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import type { World } from '../../sandbox/world'
import type { Samples } from '../support/samples'

const id = MEETING.planned

function document(world: World) {
  const [file] = meetingFilesIn(world)
  return { query: { url: file?.fileUrl, name: file?.fileTitle } }
}

export const samples = {
  'pages/medical/index': {},
  'pages/medical/medical-initiate': { query: { id } },
  'pages/medical/medical-initiate-add-user': { query: { source: 'attendee' } },
  'pages/medical/medical-initiate-remind': {
    handOver: {
      meetingNoticeList: [
        readReminder({ timeType: 'Minutes15', noticeType: 'System' }),
        readReminder({ timeType: 'Day1', noticeType: 'All' }),
      ],
    },
  },
  'pages/medical/medical-initiate-time': { query: { timeType: 'Hour1', index: 0 } },
  'pages/medical/medical-detail': { query: { id } },
  'pages/medical/medical-detail-file': { query: { id, status: 'Doing' } },
  'pages/medical/medical-detail-accept': { query: { id } },
  'pages/medical/medical-detail-patient': { query: { id }, storage: { teamId: TEAM.main } },
  'pages/caseFile/index': { query: { discussMeetingId: id, patientId: PATIENT.lung } },
  'pages/invitation/index': { query: { id: MEETING.invited } },
  'pages/medical/officeWeb': document,
  'pages/medical/meetingWeb': document,
  'pages/medical/officeOnline': document,
} satisfies Samples
