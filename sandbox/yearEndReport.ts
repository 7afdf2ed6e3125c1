import dayjs from 'dayjs'
import type { PhysicianAnnualReport } from '@/features/year-end-report/api'
import { htmlPage } from './engine/html'
import { daysAgo, timeText } from './seed/dates'
import { membersOf, teamsOf } from './seed/teams'
import { usersIn } from './seed/users'
import { serve } from './serve'

const thisYear = (time: string) => `${dayjs().year()}-${time}`

/** The reports by user id: one of a busy year, one of a quiet year. Nobody else has a report. */
const YEARS: Record<string, PhysicianAnnualReport> = {
  doctor: {
    daysJoin: 986,
    transferAcceptCount: 37,
    patientCount: 412,
    imCommunicateCount: 5280,
    imQuestionnaireCount: 936,
    managementPlanPatientCount: 254,
    transferAcceptCountAnnual: 15,
    patientCountAnnual: 168,
    imCommunicateCountAnnual: 2146,
    imQuestionnaireCountAnnual: 402,
    managementPlanPatientCountAnnual: 97,
    visitTimes: 863,
    startTimeRange: '静谧的深夜',
    earliestOpen: thisYear('01-06 05:42:10'),
    latestOpen: thisYear('01-19 23:56:31'),
    projectJoinCount: 3,
    projectCaseCount: 126,
    serveTitle: '生命守护者',
  },
  member: {
    daysJoin: 40,
    transferAcceptCount: 0,
    patientCount: 0,
    transferAcceptCountAnnual: 0,
    patientCountAnnual: 0,
    visitTimes: 0,
    projectJoinCount: 0,
    projectCaseCount: 0,
  },
}

export const yearEndReport = serve(
  {
    '/physicianAnnualReport/extract': (body, { world, visitor }) => {
      const userId = body.userId || visitor?.id || ''
      const physician = usersIn(world).find(({ id }) => id === userId)?.physician
      const year = YEARS[userId]
      if (!physician || !year) return {}

      const { name, careSiteName, positionName } = physician
      const teams = teamsOf(world, userId)
      const colleagues = new Set(
        teams.flatMap(({ id }) => membersOf(world, id).map((member) => member.userId)),
      )
      colleagues.delete(userId)
      return {
        data: {
          userId,
          isTest: false,
          name,
          careSiteName,
          positionName,
          ...year,
          registerTime: timeText(daysAgo(year.daysJoin ?? 0)),
          teamCount: teams.length,
          teamDocCount: colleagues.size,
        },
      }
    },
  },
  {
    open: ['/physicianAnnualReport/extract'],
    pages: {
      '/view/landing.html': () =>
        htmlPage('Tavio', '<h1>Tavio</h1><p>这里代替产品的介绍页。<a href="/">打开应用</a></p>'),
    },
  },
)
