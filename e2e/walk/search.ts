import dayjs from 'dayjs'
import { PATIENT } from '../../sandbox/seed/patients'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const imChatRoomId = roomId(TEAM.main, PATIENT.lung)
const yesterday = dayjs().subtract(1, 'day').format('YYYY-M-D')

export const samples = {
  'pages/search/search-list': { storage: { 'search_list_step2-guide': 'true' } },
  'pages/search/search-list-common': { query: { searchType: 'date', date: yesterday } },
  'pages/search/search-list-text': { query: { imChatRoomId, patientName: '林半夏', keywords: '皮疹' } },
  'pages/search/search-date': { query: { searchType: 'date', source: 'list' } },
  'pages/search/search-im': {
    ofNobody: true,
    query: { imChatRoomId, team_id: TEAM.main, patient_id: PATIENT.lung },
    storage: { 'search_im_step2-guide': 'true' },
  },
  'pages/search/search-im-common': { query: { imChatRoomId, searchType: 'link', source: 'im' } },
  'pages/search/search-im-image': { query: { imChatRoomId } },
} satisfies Samples
