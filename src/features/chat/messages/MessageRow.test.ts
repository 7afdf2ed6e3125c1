import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import type { Trade } from '@/features/orders/api'
import { openPage } from '@/runtime/navigation'
import type { ImMessage } from '../api'
import MessageItemWarning from '../unused/MessageItemWarning.vue'
import { MESSAGE_CONTEXT } from './context'
import MessageRow from './MessageRow.vue'

vi.mock('@/runtime/navigation')
beforeEach(() => void vi.mocked(openPage).mockClear())

const draw = (fields: Partial<ImMessage>, context = {}, component: Component = MessageRow) =>
  mount(component, {
    props: {
      item: {
        id: 'm',
        imChatRoomId: 'r',
        patientId: 'p',
        senderRole: 'User',
        senderName: '林半夏',
        ...fields,
      },
    },
    global: { provide: { [MESSAGE_CONTEXT]: { source: 'home', ...context } } },
  })

const FORM = '/pages/management-plan/scale-record-detail?id=f&imChatRoomId=r&imMessageId='
const quoting = (
  referenceMessageType: ImMessage['msgType'],
  data: ImMessage['msgExtData'],
): Partial<ImMessage> => ({
  msgType: 'Text',
  messageScene: 'Reply',
  referenceMessageId: 'q',
  referenceMessageType,
  msgExtData: { content: '引文', ...data },
})

test.each<[tapped: string, Partial<ImMessage>, address: string | undefined]>([
  ['林半夏', { msgType: 'File' }, '/pages/patient/detail?patientId=p&source=home'],
  [
    '须知',
    { msgType: 'PatientEducation', content: '须知', msgExtData: { targetId: 'a' } },
    '/pages/article/teaching-detail?id=a',
  ],
  ['已填写《皮疹》症状问询', { msgType: 'Scale', content: '皮疹', formRecordId: 'f' }, `${FORM}m`],
  ['症状反馈', { msgType: 'Scale', imTaskStatus: 'Done', formRecordId: 'f' }, `${FORM}m`],
  ['查看更多', { msgType: 'Scale', imTaskStatus: 'Other' }, '/pages/im/symptom-scale-list?patientId=p'],
  ['便于评估治疗方案', { msgType: 'PatientInfoEdit' }, '/pages/patient/info?id=p&tabIndex=1'],
  ['住院小结', { msgType: 'UploadMedicalRecord' }, '/pages/patient/info?id=p&tabIndex=0'],
  ['病历上传提醒', { msgType: 'MedicalRecordUploadRemind' }, '/pages/patient/info?id=p&tabIndex=0'],
  [
    '病历更新',
    { msgType: 'MedicalRecord', msgExtData: { medicalRecord: { id: 'c', careSiteName: '医院' } } },
    '/pages/patient/info?id=p&tabIndex=0&source=case&caseId=c',
  ],
  [
    '查看详情',
    { msgType: 'Inquiry', msgExtData: { trade: { id: 't' } } },
    '/pages/inquiry/disease-describe?tradeId=t',
  ],
  [
    '查看详情',
    { msgType: 'MedicalAdvice', msgExtData: { medicalRecordPngOssUrl: 'u' } },
    '/pages/picView?title=门诊病历&url=u',
  ],
  ['查看详情', { msgType: 'MedicalAdvice' }, undefined],
  [
    '¥300',
    {
      msgType: 'RecommendMDTInquiry',
      msgExtData: { mdtCardInfo: { teamId: 't', receptionAmountYuan: 300 } },
    },
    '/pages/team/mdtTeamDetail?teamId=t',
  ],
  [
    '￥300.00',
    {
      msgType: 'Recommend1v1Inquiry',
      msgExtData: { inquiry1v1CardInfo: { userId: 'u', physicianIntroVOFor1v1: { amountYuan: 300 } } },
    },
    '/pages/inquiry/select-physician-detail?userId=u',
  ],
  [
    '300元/月',
    {
      msgType: 'RecommendFollowUpServicePack',
      msgExtData: {
        followUpServicePackCardInfo: {
          physicianIntroVOForPack: { amountYuan: 300, followupPatientRightsDesc: '{' },
        },
      },
    },
    undefined,
  ],
  ['引文', quoting('Questionnaire', { formRecordId: 'f' }), `${FORM}q`],
  [
    '引文',
    quoting('PrescriptionAuditPass', { prescriptionId: 'x' }),
    '/pages/inquiry/add-prescription?patientId=p&prescriptionId=x',
  ],
  ['引文', { ...quoting('PatientEducation', {}), msgType: 'Voice' }, undefined],
  ['引用的消息已经被撤回', { ...quoting('PatientEducation', {}), referenceMessageId: 'gone' }, undefined],
  [
    '症状反馈：痒',
    quoting('' as never, { referMessage: { id: 's', content: '痒', formRecordId: 'f' } }),
    `${FORM}s`,
  ],
])('a tap on "%s" of %j leads to %s', async (tapped, fields, address) => {
  const viewing = { isPlaying: () => false, transcriptOf: () => undefined }
  const row = draw(fields, { viewing, isWithdrawn: (id?: string) => id === 'gone' })
  const innermost = row.findAll('*').findLast((element) => element.text().includes(tapped))
  expect(innermost).toBeDefined()
  await innermost?.trigger('click')
  expect(vi.mocked(openPage).mock.calls.map(([opened]) => decodeURIComponent(opened ?? ''))).toEqual(
    address ? [address] : [],
  )
})

test.each<[string, Partial<Trade> | undefined, ImMessage['trade'], boolean]>([
  ['refused', { prescription: { id: 'x', status: 'AuditReject' } }, { id: 't' }, true],
  ['corrected, but not signed', { prescription: { id: 'y', status: 'Init' } }, undefined, true],
  ['in review again', { prescription: { id: 'y', status: 'Submit' } }, { id: 't' }, false],
  ['of an inquiry that has ended', { status: 'DoctorComplete' }, { id: 't' }, false],
  ['of an earlier inquiry', {}, { id: 'earlier', status: 'Confirm' }, false],
  ['in the history', undefined, { id: 't' }, false],
])('the card of a refused prescription, now %s', async (_, fields, trade, canChange) => {
  const prescription = { id: 'x', status: 'AuditReject' } as const
  const order = fields && { id: 't', patientId: 'p', status: 'Confirm', prescription, ...fields }
  const msgExtData = {
    rejectReason: '剂量',
    prescriptionId: 'x',
    trade: { prescription: { posterUrl: 'u' } },
  }
  const card = draw({ msgType: 'PrescriptionAuditReject', msgExtData, trade }, { order })
  const button = card.findAll('button').find((each) => /处方$|详情$/.test(each.text()))
  await button?.trigger('click')
  expect(button?.text()).toBe(canChange ? '修改处方' : '查看详情')
  expect(openPage).toHaveBeenCalledExactlyOnceWith(
    canChange ? '/pages/inquiry/add-prescription?patientId=p&tradeId=t' : expect.stringContaining('picView'),
  )
})

test('the chat history shows fewer kinds of messages than the chat', () => {
  expect(draw({ msgType: 'PatientRead' }).text()).toBe('')
  expect(draw({ msgType: 'IndicatorsEarlyWarning' }).text()).toBe('[该消息暂不支持]')
  expect(draw({ msgType: 'InquiryMpCancel' }).text()).toBe('本次问诊已取消')
  expect(draw({ msgType: 'InquiryMpCancel' }, { inHistory: true }).text()).toBe('[该消息暂不支持]')
})

test('a long press reports the message, and its release opens nothing', async () => {
  vi.useFakeTimers()
  const press = vi.fn()
  const row = draw({ msgType: 'PatientInfoEdit' }, { press })
  document.body.append(row.element)
  const card = row.get('#textContentm button')
  await card.trigger('pointerdown', { isPrimary: true })
  vi.advanceTimersByTime(500)
  await card.trigger('click')
  vi.useRealTimers()
  expect(press).toHaveBeenCalledOnce()
  expect(openPage).not.toHaveBeenCalled()
})

test('the warning card names the indicator, its level and its range', async () => {
  const msgExtData = {
    keyIndicators: '白细胞',
    shortKeyIndicators: 'WBC',
    earlyWarningSettingType: 'System',
    level: '2级',
    keyIndicatorsCTCAE: { minNormalValue: 3.5, maxNormalValue: 9.5, unit: 'g' },
    patientMedicalRecordId: 'c',
  }
  const card = draw({ msgExtData }, {}, MessageItemWarning)
  expect(card.text()).toMatch(/白细胞\(WBC\)\s*2级.*参考范围：3.5-9.5 g/s)
  await card.trigger('click')
  expect(openPage).toHaveBeenCalledWith('/pages/patient/recorddetail/detail?id=c')
})
