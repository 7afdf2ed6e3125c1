import { rowsOf } from '@/common/lists'
import { create } from '@/common/server/create'
import { request, type RequestOptions } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { Product } from './api'

/** Adds an article to a team's own articles. */
export const addArticle = (model: Omit<Product, 'id'>, options?: RequestOptions) =>
  create(
    '/article/add',
    { model },
    {
      async rows({ productType = 'PrivyPatientEducation', teamId, title }) {
        const query = { productType, teamId, title }
        const rows = rowsOf(
          await request('/article/list', { page: 1, size: 20, query }, { showError: false }),
        )
        return rows?.map((row) => ({
          id: row.id,
          rowId: row.rowId,
          title: row.title,
          refId: row.refId,
          createTime: row.createTime,
        }))
      },
      isSame: (row, other) => row.title === other.title,
      update: (id, { rowId }) => write('/article/update', { model: { ...model, id, rowId } }),
    },
    options,
  )
