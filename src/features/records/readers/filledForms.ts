import { dayOf } from '@/common/dates'
import { groupBy } from '@/common/grouping'
import type { FormRecord } from '@/features/forms/api'
import { firstAnswer } from '@/features/forms/items'

/** The patient's symptom reports by the day they were made. */
export function reportDays(records: FormRecord[]) {
  const reports = records.map((record) => ({
    ...record,
    symptoms: record.form?.indications?.join(' ') ?? '',
    description: firstAnswer(record.formInput),
  }))
  return groupBy(reports, (report) => dayOf(report.createTime))
}

/** The filled scales and questionnaires by form. A scale and a questionnaire may share a title. */
export function scaleGroups(records: FormRecord[]) {
  const filled = records.filter(({ form }) => form)
  return groupBy(filled, ({ form, formType }) => JSON.stringify([form?.title, formType])).map(({ items }) => {
    const isScale = items[0].formType === 'CommonScale'
    return {
      title: items[0].form?.title ?? '',
      kind: isScale ? '量表' : '问卷',
      copies: items.map(({ id, createTime, formScore }) => ({
        id,
        day: dayOf(createTime),
        score: isScale && formScore ? `${formScore}分` : '',
      })),
    }
  })
}
