import { expect, test } from 'vitest'
import { aeDay, aeFacts } from './adverseEvents'
import { aeBody, aeFault, dayFault, presetEvent } from './aeForm'

const constants = { ctcaeLevelEnumList: [{ code: 2, value: 'Two', name: '2级' }] }

test('a preset grade is matched by its code and stored as its value', () => {
  expect(presetEvent({ ctcaeLevel: '2' }, constants).ctcaeLevel).toBe('Two')
  expect(presetEvent({ ctcaeLevel: 'Two' }, constants).ctcaeLevel).toBe('')
})

test('the checks ask for one thing after another', () => {
  const event = presetEvent({}, constants)
  const steps = [
    ['请选择不良事件名称', { aeName: '皮疹' }],
    ['请选择开始日期', { startDate: '2025-03-01' }],
    ['请选择CTCAE等级', { ctcaeLevel: 0 }],
    ['请选择是否SAE', { isSae: true }],
    ['请选择SAE编码', { isSae: false }],
    ['请选择是否与药物相关', { isDrugRelate: true }],
    ['请选择用药研究处置方式', { drugRelateCode: 'Reduced' }],
    [undefined, { endDate: '2025-02-28' }],
    ['结束日期不可早于开始日期', {}],
  ] as const
  for (const [fault, answer] of steps) {
    expect(aeFault(event)?.text).toBe(fault)
    Object.assign(event, answer)
  }
})

test('an event that was noticed in a chat stays with that chat, whichever team edits it', () => {
  const event = { id: 'a', teamId: 'former' }
  expect(aeBody(event, 'present').teamId).toBe('present')
  expect(aeBody({ ...event, type: 'ChatRecord' }, 'present').teamId).toBe('former')
})

test('an event may end on the day it began, but not before, nor in the future', () => {
  const event = { id: '', startDate: '2025-03-01', endDate: '2025-03-05' }
  expect(
    dayFault(event, 'endDate', '2025-03-01') ?? dayFault(event, 'startDate', '2025-03-05'),
  ).toBeUndefined()
  expect(dayFault(event, 'endDate', '2025-02-28')).toBe('结束日期不可早于开始日期')
  expect(dayFault(event, 'startDate', '2025-03-06')).toBe('开始日期不可迟于结束日期')
  expect(dayFault(event, 'endDate', '2999-01-01')).toBe('选择时间不能大于当前时间')
})

test('a row shows the time of occurrence, and no code for a question answered 否', () => {
  const event = {
    id: 'a',
    aeName: '皮疹',
    startDate: '2025-03-01',
    occurrenceTime: '2025-02-27 08:00:00',
    saeCodeDesc: '住院',
  }
  expect(aeDay(event)).toBe('2025-02-27')
  expect(aeFacts(event).map(({ name }) => name)).toEqual(['是否SAE', '是否药物相关'])
})
