import { areEqual } from '@/common/edits/merge'
import { rowsOf } from '@/common/lists'
import { create } from '@/common/server/create'
import { request, type RequestOptions } from '@/common/server/httpClient'
import { getUserId } from '@/common/server/session'
import { write } from '@/common/server/write'
import type { TemplateModel } from '../api'

const NEWEST = { createTime: 'DESC' } as const

/** The name of a template: a recording's title, or the text itself. */
const nameOf = ({ title, content }: Pick<TemplateModel, 'title' | 'content'>) => title || content || ''

export const addTemplate = (model: TemplateModel, options?: RequestOptions) =>
  create(
    '/reply-template/add',
    { model },
    {
      async rows() {
        const { teamId, templateType } = model
        const owner = templateType === 'Personal' ? { createBy: getUserId() ?? '' } : { teamId }
        const body = { page: 1, size: 20, query: { templateType, ...owner }, sort: NEWEST }
        const rows = rowsOf(await request('/reply-template/list', body, { showError: false }))
        return rows?.map(({ id, title, content, createTime }) => ({ id, title, content, createTime }))
      },
      isSame: (row, other) => areEqual(nameOf(row), nameOf(other)),
      update: (id) => write('/reply-template/update', { model: { ...model, id } }, options),
    },
    options,
  )
