import { expect, test } from 'vitest'
import { readUploadCode } from './uploadCode'

test.each([
  ['https://a.example/?dPatientId=7&dUserId=9', { patientId: '7', userId: '9' }],
  ['x?dUserId=9&dPatientId=a%26b=?c', { patientId: 'a%26b=?c', userId: '9' }],
  ['dPatientId=7&dUserId=9', {}],
  ['x?dUserId=9', undefined],
])('%s', (text, expected) => expect(readUploadCode(text)).toEqual(expected))
