import type { Samples } from '../support/samples'

export const samples = {
  'pages/user/identified': { as: 'newcomer' },
  'pages/user/userInfo': { as: 'refused', query: { from: 'Submit' } },
  'pages/user/submitSuccess': { as: 'waiting' },
  'pages/physician/hospital': {},
  'pages/physician/business-card': {},
  'pages/physician/certification': { query: { id: 'older-rejected' } },
  'pages/physician/idcard': {},
  'pages/physician/share-info': { query: { id: 'older-doctor' } },
  'pages/physician/intro': { query: { id: 'older-doctor' } },
  'pages/physician/specialty': { query: { id: 'older-doctor' } },
} satisfies Samples
