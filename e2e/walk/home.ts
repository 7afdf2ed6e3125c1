import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const researchNews = {
  projectMessageTitle: '肺癌真实世界研究本周进展',
  createTime: '2025-03-10 09:00:00',
  detailCopywriting: '本周有2例病例的数据需要补充，请及时处理。',
  tableData: {
    headers: ['病例编号', 'patientId', '患者', '缺失数据'],
    rows: [
      {
        病例编号: 'LC001',
        患者: '林半夏',
        缺失数据: '最近一次疗效评价',
        patientId: PATIENT.lung,
        teamId: TEAM.main,
      },
      { 病例编号: 'LC017', 患者: '江厚朴', 缺失数据: '基线影像' },
    ],
  },
}

export const samples = {
  'pages/home': {},
  'pages/home/consultation': {},
  'pages/home/daily': { query: { current: 2 } },
  'pages/home/research': { query: { current: 1 } },
  'pages/home/research-news': { storage: { researchNews } },
} satisfies Samples
