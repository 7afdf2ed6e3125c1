import { rowsOf } from '@/common/lists'
import { create } from '@/common/server/create'
import type { BodyOf } from '@/common/server/endpoints'
import { request } from '@/common/server/httpClient'
import type { MedicalRawRecord } from './api'

const filesOf = ({ attachment = [] }: Pick<MedicalRawRecord, 'attachment'>) =>
  attachment.map(({ picture, content }) => picture || content)

/**
 * Uploads raw records: pictures of paper records, or chat messages that hold some. They are then entered field by
 * field.
 */
export const addRawRecord = (model: BodyOf<'/patient/medical-raw/add'>['model']) =>
  create(
    '/patient/medical-raw/add',
    { model },
    {
      async rows() {
        const { patientId, medicalSource } = model
        const body = { page: 1, size: 20, query: { patientId, medicalSource } }
        const rows = rowsOf(await request('/patient/medical-raw/list', body, { showError: false }))
        return rows?.map(({ id, attachment, createTime }) => ({ id, attachment, createTime }))
      },
      isSame: (row, other) => filesOf(other).some((file) => filesOf(row).includes(file)),
    },
    { showLoading: true },
  )
