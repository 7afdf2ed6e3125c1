import dayjs from 'dayjs'
import type { Samples } from '../support/samples'

/** The month in which the subsidies of 37 days ago were settled. */
const billPeriod = dayjs().subtract(37, 'day').add(1, 'month').format('YYYY-MM-01 00:00:00')

export const samples = {
  'pages/user/myBill/list': { query: { current: 1 } },
  'pages/user/myBill/detail': { query: { billPeriod, businessType: 'All' } },
  'pages/user/myBill/sub-detail': { query: { billPeriod, subBusinessType: 'Project' } },
  'pages/user/bankCard': { query: { showBtn: true } },
} satisfies Samples
