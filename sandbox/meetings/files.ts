import type { DiscussMeetingMedicalRecord, FileEntry } from '@/features/case-files/api'
import type { DiscussMeetingFile } from '@/features/meetings/api'
import { fileAt } from '../engine/files'
import { parseJson } from '../engine/json'
import { KIND_NAMES } from '../records'
import { timeText } from '../seed/dates'
import { linesOf, pdfDocument } from '../seed/documents'
import { formRecordsIn } from '../seed/forms'
import { meetingFilesIn, meetingFor, meetingUser, type StoredMeetingFile } from '../seed/meetings'
import { recordsIn } from '../seed/records'
import { control, requireRow, paged, refuse, serve } from '../serve'
import { newId, removeRows, type World } from '../world'
import { isNotOver } from './meetings'

const GENERATION_MS = 10_000
const FORM_NAMES = { ChartAndData: '图表与数据', Chart: '图表', Data: '数据' }

function fileView(world: World, file: StoredMeetingFile): DiscussMeetingFile {
  const { id, userId, fileType, fileTitle, readyAt } = file
  const { headPic, userName, positionName, careSiteName: orgName } = meetingUser(world, userId)
  const isDoing = (readyAt ?? 0) > Date.now()
  const fileUrl = isDoing ? undefined : file.fileUrl
  return {
    id,
    userId,
    fileType,
    fileTitle,
    fileUrl,
    headPic,
    userName,
    positionName,
    orgName,
    source: 'Hospital',
    createTime: timeText(file.created),
    size: fileUrl ? fileAt(world, fileUrl)?.bytes.length : undefined,
    discussMeetingMedicalRecordModel:
      readyAt === undefined ? undefined : { status: isDoing ? 'Doing' : fileUrl ? 'Done' : 'Fail' },
  }
}

function entryLine({ medicalType, idList, genDataType, parseTemplateName }: FileEntry) {
  if (!idList.length) return medicalType === 'DeathCertificate' ? ['生存状态：生存'] : []
  const sheet = genDataType ? ` · ${parseTemplateName}（${FORM_NAMES[genDataType]}）` : ''
  return [`${KIND_NAMES[medicalType]}${sheet}：${idList.length}份记录`]
}

/**
 * Makes the PDF of a patient's case for a meeting. Refuses another patient's records and records not released for
 * meetings.
 */
function generate(world: World, model: DiscussMeetingMedicalRecord) {
  const entries = parseJson<FileEntry[]>(model.medicalRecordData) ?? refuse(-400, '病历数据不正确')
  const usable = [...recordsIn(world), ...formRecordsIn(world)]
    .filter((record) => record.patientId === model.patientId && record.isExportForMeeting)
    .map(({ id }) => id)
  if (entries.some(({ idList }) => idList.some((id) => !usable.includes(id))))
    refuse(-403, '暂无病例使用权限')
  const goal = linesOf(`讨论目标：${model.discussObjectives || '无'}`, 32)
  return pdfDocument(world, model.fileTitle, [...goal, ...entries.flatMap(entryLine)])
}

export const meetingFiles = serve(
  {
    '/discussMeetingFile/list': (body, { world, user }) => {
      const { meeting } = meetingFor(world, body.query?.discussMeetingId, user.id)
      const files = meetingFilesIn(world).filter(
        (file) => file.meetingId === meeting.id && file.fileSource === body.query?.fileSource,
      )
      return paged(
        body,
        files.map((file) => fileView(world, file)),
      )
    },

    '/discussMeetingFile/delete': ({ id }, { world, user }) => {
      const file = requireRow(meetingFilesIn(world), id)
      const { meeting, member } = meetingFor(world, file.meetingId, user.id)
      const isEntitled = member.userType === 'Initiator' || file.userId === user.id
      if (!isEntitled || !isNotOver(meeting)) refuse(-403, '无法删除该文件')
      removeRows(meetingFilesIn(world), (other) => other === file)
      return {}
    },

    '/discussMeetingMedicalRecord/add': ({ model }, { world, user }) => {
      const { meeting, member } = meetingFor(world, model.discussMeetingId, user.id)
      if (member.userType === 'Assistant' || !isNotOver(meeting)) refuse(-403, '无法为本次会议生成文件')
      meetingFilesIn(world).push({
        id: newId(world, 'meeting-file'),
        meetingId: meeting.id,
        fileSource: 'System',
        userId: user.id,
        fileType: 'PDF',
        fileTitle: model.fileTitle,
        fileUrl: generate(world, model),
        created: Date.now(),
        readyAt: Date.now() + GENERATION_MS,
      })
      return {}
    },
  },
  {
    title: '讨论文件',
    controls: {
      finishCaseFiles: control('讨论文件立即生成完毕', {}, (_, world) => {
        for (const file of meetingFilesIn(world)) file.readyAt &&= 0
      }),
    },
  },
)
