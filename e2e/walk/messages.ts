import { dateText, daysAgo } from '../../sandbox/seed/dates'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const week = { startTime: `${dateText(daysAgo(7))} 00:00:00`, endTime: `${dateText(daysAgo(1))} 23:59:59` }

export const samples = {
  'pages/message/index': { storage: { 'search_list_step1-guide': 'true' } },
  'pages/message/sys': { query: { messageType: 'MdtSystem' } },
  'pages/message/week': { query: { id: 'week-0' } },
  'pages/message/team': { query: { teamId: TEAM.main, ...week } },
  'pages/setting/message': {},
} satisfies Samples
