import { request, type RequestOptions } from '@/common/server/httpClient'

/** The nodes of an issued plan, as they are due. */
export const requestNodes = (planPatientId: string, options?: RequestOptions) =>
  request(
    '/management-plan/patient/node/list',
    { page: 1, size: 100, query: { planPatientId }, sort: { planExecTime: 'ASC' } },
    options,
  )
