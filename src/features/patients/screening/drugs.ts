import { request } from '@/common/server/httpClient'

/** All drugs that patients can be screened for; undefined after a failure. */
export async function loadDrugs() {
  const query = { categoryType: 'Patient', groupType: 'Tag' } as const
  const reply = await request('/category/getDrugTagCategorylist', { page: 1, query, size: 999999 })
  return reply.success ? reply.list.flatMap((category) => category.children ?? []) : undefined
}
