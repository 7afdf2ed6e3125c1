import { pdfDocument } from '../../sandbox/seed/documents'
import { reportSheet } from '../../sandbox/seed/pictures'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/webview': { query: { title: '隐私政策', src: '{api}/meta-data/value/PhysicianPrivacyPolicy' } },
  'pages/custom-webview': (world) => ({ query: { src: `${world.origin}/view/custom.html?name=林知远` } }),
  'pages/commonpage/index': { query: { type: 'Examples' } },
  'pages/contact': {},
  'pages/picView': (world) => ({
    query: {
      title: '门诊病历',
      url: reportSheet(world, '门诊病历', ['主诉：咳嗽两周。', '处理：复查胸部CT。']),
    },
  }),
  'pages/inquiry/pdf-view': (world) => ({
    query: { url: pdfDocument(world, '出院小结', ['诊断：右肺上叶腺癌。', '医嘱：两周后复查血常规。']) },
  }),
  'pages/jumpChat': { as: null },
  'pages/test': {},
} satisfies Samples
