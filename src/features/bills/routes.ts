import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/user/myBill/list': () => import('./pages/BillListPage.vue'),
  'pages/user/myBill/detail': () => import('./pages/SettlementPage.vue'),
  'pages/user/myBill/sub-detail': () => import('./pages/ProjectSettlementPage.vue'),
  'pages/user/bankCard': () => import('./pages/BankAccountPage.vue'),
} satisfies Pages
