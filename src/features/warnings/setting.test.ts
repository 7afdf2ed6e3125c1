import { expect, test } from 'vitest'
import { placeSlots, withTick, type EditedSlot } from './notices'
import { referenceOf, settingFault, startingForm, type SettingForm } from './setting'

const ticks = (slots: EditedSlot[]) => slots.map(({ checked }) => Number(checked)).join('')
const slot = (startTimeStr: string, endTimeStr: string) => ({ startTimeStr, endTimeStr, enableMail: true })

test('the whole day and its parts rule each other out, also a stored part that is none of the four', () => {
  const slots = placeSlots([slot('08:00:00', '10:00:00'), slot('18:00:00', '24:00:00')])
  const allDay = withTick(slots, 3, true)
  expect([slots, allDay, withTick(allDay, 4, true)].map(ticks)).toEqual(['00101', '00010', '00001'])
  expect(slots[4]).toMatchObject({ ...slot('08:00:00', '10:00:00'), showTimeStep: '08:00-10:00' })
})

test('a slot that only starts at midnight is not the whole day', () => {
  const stored = [slot('00:00:00', '06:00:00'), slot('00:00:00', '23:59:59')]
  expect(stored.map((each) => ticks(placeSlots([each])))).toEqual(['00001', '0001'])
  expect(ticks(placeSlots(stored))).toBe('00011')
})

const CATALOGUE = ['first', 'last'].map((id) => ({
  id,
  parseTemplateId: id,
  keyIndicators: '癌胚抗原',
  shortKeyIndicators: 'CEA',
  keyIndicatorsRule: { keyIndicatorsCTCAEList: [{ minNormalValue: 0, maxNormalValue: 5 }] },
}))
const handedOver = startingForm(
  { id: 'the patient page’s', parseTemplateName: '★癌胚抗原测定(CEA)' },
  CATALOGUE,
)

const NORMAL = { minNormalValue: 125, maxNormalValue: 350 }
const FIRST_GRADE = { minNormalValue: 75, maxNormalValue: 125 }
const SECOND_GRADE = { minNormalValue: 50, maxNormalValue: 75 }
const graded = (...ranges: object[]) => ranges.map((range) => ({ ...range, ctcae: '血小板计数降低' }))

test.each([
  ['the only range', { list: [NORMAL] }, 125],
  ['the only one that is no grade', { list: [...graded(FIRST_GRADE, SECOND_GRADE), NORMAL] }, 125],
  ["the entry's own bounds", { ...NORMAL, list: [FIRST_GRADE] }, 125],
  ['the only range, also with a description', { list: graded(NORMAL) }, 125],
  ['the one that every grade repeats', { list: graded(NORMAL, NORMAL) }, 125],
  ['unknown among grades alone', { list: graded(FIRST_GRADE, SECOND_GRADE) }, undefined],
  ['unknown among several without a description', { list: [FIRST_GRADE, NORMAL] }, undefined],
])('the reference range is %s', (_, { list, ...bounds }, from) => {
  const entry = { id: 'PLT', ...bounds, keyIndicatorsRule: { keyIndicatorsCTCAEList: list } }
  expect(referenceOf(entry).minNormalValue).toBe(from)
})

test('a handed-over indicator starts a new setting from its last entry', () => {
  expect(handedOver).toMatchObject({ id: '', parseTemplateId: 'last', min: '0', max: '5' })
  expect(startingForm({ parseTemplateName: '未知' }, CATALOGUE)).toMatchObject({
    parseTemplateName: '',
    min: '',
  })
})

test.each<[Partial<SettingForm>, string | undefined]>([
  [{ parseTemplateId: '', min: '' }, '检查项目不能为空'],
  [{ max: '' }, '请输入自定义上限'],
  [{ min: '-3', max: '3-5' }, '自定义范围上限请只填一个数字'],
  [{}, '请选择提醒时间'],
  [{ slots: withTick(handedOver.slots, 0, true) }, '请选择提醒方式'],
  [{ slots: placeSlots([slot('06:00:00', '12:00:00')]) }, undefined],
])('check %#', (change, fault) => {
  expect(settingFault({ ...handedOver, ...change })?.text).toBe(fault)
})
