import { noteClickTime } from '@/common/trackSuccess'
import type { Tone } from '@/components/tone'
import type { Screen } from '@/composables/useScreen'
import { linkTo } from '@/urls/links'
import type { TemplateState } from './api'

/** The text that explains what the chat does with a template. */
export const HOW_IT_WORKS =
  '当患者的提问匹配到模板的问题后，系统可以发送答案给您确认，您确认无误后可将答案发送给患者。'

export const QUESTION_LENGTH = 50

export const STATES = {
  Pending: { label: '待启用', tone: 'warning' },
  Enable: { label: '已启用', tone: 'success' },
  Disable: { label: '已禁用', tone: 'neutral' },
} satisfies Record<TemplateState, { label: string; tone: Tone }>

/** The two ways to a new template: importing a reply template, or writing one. */
export const SOURCES = [
  {
    title: '导入快捷回复模板',
    note: '导入您在平台保存的快捷回复模板',
    button: '导入',
    address: (timestamp?: number) => linkTo('pages/reply-template/list', { type: 'orvena', timestamp }),
  },
  {
    title: '新建自定义模板',
    note: '自己创建新的Orvena模板',
    button: '新建',
    address: (timestamp?: number) => linkTo('pages/user/orvena/template/index', { form: 'list', timestamp }),
  },
]

/** Opens a page for making a new template, and notes the time of the tap for the analytics. */
export function startCreating({ open }: Screen, address: string | undefined) {
  noteClickTime()
  return open(address)
}
