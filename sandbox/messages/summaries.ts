import dayjs from 'dayjs'
import { dateText, daysAgo, timeText } from '../seed/dates'
import { formRecordsIn } from '../seed/forms'
import { patientsIn, teamPatientsIn } from '../seed/patients'
import { recordsIn } from '../seed/records'
import { memberOf, teamsIn } from '../seed/teams'
import { projectCasesIn } from '../seed/todos'
import { usersIn } from '../seed/users'
import { warningRecordsIn } from '../seed/warnings'
import { requireRow, paged, refuse, serve } from '../serve'
import { careTeamIds, teamView } from '../teams/teams'
import type { World } from '../world'

interface Week {
  startTime: string
  endTime: string
}

const CHART_WEEKS = 6

/** The week that a weekly summary is about. Week 0 is the seven days that ended yesterday. */
const weekOf = (weeksAgo: number): Week => ({
  startTime: `${dateText(daysAgo(weeksAgo * 7 + 7))} 00:00:00`,
  endTime: `${dateText(daysAgo(weeksAgo * 7 + 1))} 23:59:59`,
})

const isIn = ({ startTime, endTime }: Week, time = '') => time >= startTime && time <= endTime
const percent = (part: number, whole: number) => (whole ? Math.round((part / whole) * 1000) / 10 : 0)

/**
 * The figures of a weekly summary: how many patients these teams manage, and how many of them joined or were evaluated.
 */
function census(world: World, teamIds: string[]) {
  const rows = teamPatientsIn(world).filter(
    ({ teamId, status }) => status === 'Bind' && teamIds.includes(teamId),
  )
  const evaluations = recordsIn(world).filter(({ patientMedicalType }) => patientMedicalType === 'Evaluation')
  const among = (things: { patientId?: string }[]) =>
    rows.filter((row) => things.some(({ patientId }) => patientId === row.patientId)).length
  return {
    among,
    total: rows.length,
    noMsgPatientNum: rows.filter((row) => !row.lastMessageAt).length,
    noMedicalRecordPatientNum: rows.filter((row) => !requireRow(patientsIn(world), row.patientId).filedAt)
      .length,
    joined: (week: Week) => rows.filter(({ auditedAt = 0 }) => isIn(week, timeText(auditedAt))).length,
    evaluated: (week?: Week) =>
      among(evaluations.filter(({ diagnosisTime }) => !week || isIn(week, diagnosisTime))),
  }
}

export const summaries = serve({
  '/summary/get': ({ id }, context) => {
    const { world, user } = context
    const weeksAgo = Number(/^week-(\d+)$/.exec(id)?.[1] ?? refuse(-404, '记录不存在'))
    const week = weekOf(weeksAgo)
    const { total, joined, evaluated, among, ...missing } = census(world, careTeamIds(context))
    const [now, before] = [joined(week), joined(weekOf(weeksAgo + 1))]
    const points = Array.from({ length: CHART_WEEKS }, (_, index) =>
      weekOf(weeksAgo + CHART_WEEKS - 1 - index),
    ).map((each) => ({ endDate: dayjs(each.endTime).format('MM.DD'), value: joined(each) }))
    const doctors = usersIn(world).filter(({ physician }) => physician?.isAudited)
    const surpassed = doctors.filter(
      (other) => census(world, careTeamIds({ ...context, user: other })).joined(week) < now,
    )
    return {
      data: {
        ...week,
        ...missing,
        startTimeStr: dayjs(week.startTime).format('YYYY.MM.DD'),
        endTimeStr: dayjs(week.endTime).format('YYYY.MM.DD'),
        physician: { name: user.physician?.name, headPic: user.headPic, headImg: user.physician?.headImg },
        newPatientNum: now,
        growthRate: percent(now - before, before),
        growthGraphic: JSON.stringify(points),
        curWeekRank: Math.round(percent(surpassed.length, doctors.length)),
        managePatientNum: total,
        comucPatientNum: total - missing.noMsgPatientNum,
        medicalRecordPatientNum: total - missing.noMedicalRecordPatientNum,
        evalPatientNum: evaluated(),
        solvaneRwd: among(projectCasesIn(world).filter(({ caseCode }) => caseCode)),
      },
    }
  },

  '/summary/list': (body, { world, user }) => {
    const { teamId = '', startTime = '', endTime = '' } = body.query ?? {}
    if (!memberOf(world, teamId, user.id)) return paged(body, [])
    const week = { startTime, endTime }
    const { teamName, adminUserName, teamUserCount } = teamView(
      world,
      requireRow(teamsIn(world), teamId),
      user.id,
    )
    const { total, joined, evaluated, among, ...missing } = census(world, [teamId])
    const warnings = warningRecordsIn(world).filter((record) => record.earlyWarningRecordStatus === 'Done')
    const summary = {
      ...missing,
      team: { teamName, adminUserName, teamUserCount },
      newPatientNum: joined(week),
      totalPatient: total,
      curWeekEvalPatientNum: evaluated(week),
      evalPatientRate: percent(evaluated(), total),
      handleWarnningNum: among(warnings.filter(({ diagnosisTime }) => isIn(week, diagnosisTime))),
      handleScaleNum: among(
        formRecordsIn(world).filter(({ reply, createTime }) => reply && isIn(week, createTime)),
      ),
    }
    return paged(body, [summary])
  },
})
