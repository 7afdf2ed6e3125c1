import { expect, test } from 'vitest'
import { onlineTime } from './clinicHours'

const HOURS = '{"startTime":"09:00","endTime":"18:00"}'

test.each([
  ['0', '[{"name":"周一"},{"name":"周三"}]', HOURS, '每周一、三 09:00~18:00'],
  [0, '[', HOURS, '每周 09:00~18:00'],
  [2, undefined, HOURS, '每个工作日 09:00~18:00'],
  [1, undefined, '{"showAllTime":"每天 全天","showTime":"全天"}', '每天 全天'],
  [1, undefined, '{"showAllTime":"每天 全天"}', '医生暂未设置'],
  [0, '[{"name":"周一"}]', '{"showAllTime":"每周一 "}', '医生暂未设置'],
  [5, undefined, HOURS, '医生暂未设置'],
  [1, undefined, '{', '医生暂未设置'],
])('online time of %s %s %s', (receptionPeriodType, receptionPeriodDate, receptionPeriodTime, text) => {
  expect(onlineTime({ receptionPeriodType, receptionPeriodDate, receptionPeriodTime })).toBe(text)
})
