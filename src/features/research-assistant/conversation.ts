import { parseJson } from '@/common/json'
import type { AiStreamEvent, HistoryMessage, ResearchMessage } from './api'

const DATA_DETAILS = '数据详情'
const STILL_WRITING = '生成中'
const PATIENT_COUNT = /1\. 肺癌患者数：<span style="color:#386EF5">(\d+)<\/span>/
const ENOUGH_PATIENTS = 30
const TOO_FEW_WARNING =
  '<span style="color: #FA3534;">注：您的肺癌患者数量不足 30 例，大模型可能无法给出有效答复</span>'

const withBreaks = (text?: string) => text?.replaceAll('\n', '<br/>') ?? ''
const patientCountIn = (text: string) => PATIENT_COUNT.exec(text)?.[1]
const warningFor = (count?: string) =>
  Number(count) > 0 && Number(count) < ENOUGH_PATIENTS ? TOO_FEW_WARNING : ''

/** Gives the function that merges the events of one stream into its answer. */
export function mergerInto(answer: ResearchMessage) {
  let patientCount: string | undefined

  return function merge(data: string) {
    const event = parseJson<AiStreamEvent>(data)
    if (!event) return
    const piece = String(event.content ?? '')
    answer.loadingType = event.type

    switch (event.type) {
      case 'data': {
        patientCount = patientCountIn(piece) ?? patientCount
        const isDetails = event.title === DATA_DETAILS || event.iconType === 'four'
        answer.dataContent =
          (answer.dataContent ?? '') + withBreaks(piece) + (isDetails ? warningFor(patientCount) : '')
        answer.dataTitle = event.title || answer.dataTitle
        answer.showData = true
        break
      }
      case 'think':
        answer.thinkContent = (answer.thinkContent ?? '') + piece
        answer.thinkTitle = event.title || answer.thinkTitle
        answer.showThink = true
        break
      case 'text':
        answer.contentHistory = (answer.contentHistory ?? '') + piece
        break
      case 'meta':
        answer.id = event.msgId ?? ''
    }
  }
}

export function messageFrom({ role, content, thinkingContent, ...row }: HistoryMessage): ResearchMessage {
  if (role === 'user') return { ...row, type: 'User', content }
  const data = withBreaks(row.dataContent)
  return {
    ...row,
    type: 'Ai',
    contentHistory: content === STILL_WRITING ? '' : content,
    dataTitle: DATA_DETAILS,
    dataContent: data + warningFor(patientCountIn(data)),
    thinkTitle: '已深度思考',
    thinkContent: thinkingContent,
  }
}
