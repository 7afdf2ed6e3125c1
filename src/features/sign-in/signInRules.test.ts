import { expect, test } from 'vitest'
import { canSignIn, landingAddress, phoneFault, typingFault } from './signInRules'

test.each([
  ['', '请输入手机号', ''],
  ['  ', '请输入手机号', '手机号不正确'],
  ['138', '手机号不正确', ''],
  ['1380000000a', '手机号不正确', '手机号不正确'],
  ['138000000012', '手机号不正确', '手机号不正确'],
  ['23800000001', '手机号不正确', '手机号不正确'],
  ['13800000001', '', ''],
])('the number "%s" is faulted "%s" when finished and "%s" while typed', (phoneNo, finished, typed) => {
  expect([phoneFault(phoneNo), typingFault(phoneNo)]).toEqual([finished, typed])
  expect(canSignIn({ phoneNo, captcha: '1234' })).toBe(!finished)
  expect(['123', '12345', '12a4'].some((captcha) => canSignIn({ phoneNo, captcha }))).toBe(false)
})

test.each([
  [undefined, undefined, '/pages/home'],
  ['/pages/patient/detail?id=a%26b', 'PatientManage', '/pages/patient/detail?id=a%26b'],
  ['/pages/patient/detail?id=1', 'DataManage', '/pages/dataManage/patient'],
  ['https://example.com/pages/user', undefined, '/pages/home'],
  ['/pages/signView?url=https://example.com', undefined, '/pages/home'],
  ['/pages/login', undefined, '/pages/home'],
] as const)('with cb %s on platform %s the doctor lands on %s', (cb, platform, address) => {
  expect(landingAddress(cb, platform)).toBe(address)
})
