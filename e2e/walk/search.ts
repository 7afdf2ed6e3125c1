import dayjs from 'dayjs'
import { PATIENT } from '../../sandbox/seed/patients'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const searchIm = { imChatRoomId: roomId(TEAM.main, PATIENT.lung), teamId: TEAM.main, patientId: PATIENT.lung }
const handOver = { searchIm }
const yesterday = dayjs().subtract(1, 'day').format('YYYY-M-D')

export const samples = {
  'pages/search/search-list': { storage: { 'search_list_step2-guide': 'true' } },
  'pages/search/search-list-common': { query: { searchType: 'date', date: yesterday } },
  'pages/search/search-list-text': { handOver, query: { patientName: '林半夏', keywords: '皮疹' } },
  'pages/search/search-date': { query: { searchType: 'date', source: 'list' } },
  'pages/search/search-im': { handOver, storage: { 'search_im_step2-guide': 'true' } },
  'pages/search/search-im-common': { handOver, query: { searchType: 'link', source: 'im' } },
  'pages/search/search-im-image': { handOver },
} satisfies Samples
