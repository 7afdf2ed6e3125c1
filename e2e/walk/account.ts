import type { Samples } from '../support/samples'

export const samples = {
  'pages/user': {},
  'pages/user/setting/index': {},
  'pages/user/privacySetting': {},
  'pages/user/personal': {},
  'pages/user/aboutus': {},
  'pages/user/favorite': {},
  'pages/user/feedback': {},
  'pages/feedback': {},
  'pages/feedback/list': {},
} satisfies Samples
