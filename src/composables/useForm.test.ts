import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reactive, ref, watch } from 'vue'
import { readStoredForm, storeForm } from '@/common/edits/storedForms'
import { pictures, type OutgoingPicture } from '@/common/pictures/outgoingPictures'
import { NetworkError } from '@/common/server/httpClient'
import { storage } from '@/common/storage'
import { currentDialog } from '@/runtime/dialog'
import { closePage } from '@/runtime/navigation'
import { onTestPage } from '@/runtime/testPage'
import { toast } from '@/runtime/toast'
import { recordOf, useForm, type FormOptions } from './useForm'
import { useLoader } from './useLoader'

vi.mock('@/runtime/navigation', async (load) => ({ ...(await load<object>()), closePage: vi.fn() }))

interface Dose {
  drug: string
  count: number
  photo?: string
}

/** "a2" is two of the drug "a". */
const doseOf = (text: string): Dose => ({ drug: text.charAt(0), count: Number(text.charAt(1)) })
/** The time between two steps. It is long enough for the form to ask and send all that it can. */
const PAUSE_MS = 2000
const PHOTO = 'blob:http://localhost/00000000-0000-4000-8000-000000000000'

const OPTIONS: FormOptions<Dose> = {
  draftKey: 'dose',
  names: { drug: '药品', count: '数量' },
  faultOf: ({ count }) => (count ? undefined : { field: 'count', text: '请填写数量' }),
  prepare: ({ drug }, agree) => drug !== 'x' || agree({ content: '对x过敏，确定吗？' }),
  outcome: ({ count }) => (count > 5 ? '大剂量' : '常规剂量'),
  closedText: () => (isClosed ? '处方已停用' : undefined),
}

/** What the doctor reads and what is sent, in this order. */
let log: string[]
/** The record as the server has it. */
let stored: Dose | undefined
let isClosed: boolean
/** How often the record was read, if the server gives another address for its photo each time. */
let readings: number | undefined
let answer: (reply: boolean | Promise<never>) => void
let arrive: () => void
let form: ReturnType<typeof open>

function open(options: FormOptions<Dose>) {
  const draft = reactive(doseOf('-0'))
  async function send(dose: Dose) {
    const sent = { ...dose }
    log.push(`sends ${sent.drug}${sent.count}`)
    const isSaved = await new Promise<boolean>((resolve) => (answer = resolve))
    if (isSaved) stored = sent
    return isSaved
  }
  const opened = onTestPage(() => {
    const record = recordOf(
      useLoader(async () => stored && { ...stored, photo: readings ? `${readings++}.png` : undefined }),
      (dose) => dose,
    )
    return useForm(draft, send, { record, ...OPTIONS, ...options })
  })
  return { draft, ...opened }
}

function leave({ page } = form) {
  if (page.place !== 'gone') log.push('leaves')
  page.place = 'gone'
  return true
}

const STEPS: Record<string, (word: string, options: FormOptions<Dose>) => unknown> = {
  edit: (dose) => Object.assign(form.draft, doseOf(dose)),
  save: () => void form.result.save(),
  next: () => void form.result.submit().then((isSaved) => isSaved && log.push('goes on')),
  back: () => form.page.backHolders.some((holds) => holds()) || leave(),
  tap(label) {
    const { modal, sheet, answer } = currentDialog.value ?? {}
    const labels = sheet?.labels ?? [modal?.confirmText ?? '确定', modal?.cancelText ?? '取消']
    expect(labels).toContain(label)
    answer?.(labels.indexOf(label))
  },
  /** A colleague changes the record, deletes it or closes it. */
  other: (dose) => (stored = doseOf(dose)),
  delete: () => (stored = undefined),
  close: () => (isClosed = true),
  readdress: () => (readings = 1),
  /** The server's answer. */
  yes: () => answer(true),
  no: () => answer(false),
  lost: () => answer(Promise.reject(new NetworkError())),
  photo() {
    form.draft.photo = PHOTO
    const arrived = new Promise<void>((resolve) => (arrive = resolve))
    const picture = { send: () => arrived } as OutgoingPicture
    void arrived.then(() => (picture.ticket = { url: '' }))
    pictures.set(PHOTO, picture)
  },
  arrive: () => arrive(),
  /** Opens the form again, after the app has ended or the page was closed. */
  reopen(_, options) {
    const kept = readStoredForm('dose')
    if (kept?.submitted) log.push('named as submitted')
    form.page.place = 'gone'
    form.unmount()
    storeForm('dose', kept)
    form = open(options)
  },
}

async function play(steps: string, options: FormOptions<Dose> = {}) {
  form = open(options)
  await vi.advanceTimersByTimeAsync(PAUSE_MS)
  for (const step of steps.split(', ')) {
    const [name = '', word = ''] = step.split(' ')
    STEPS[name]!(word, options)
    await vi.advanceTimersByTimeAsync(PAUSE_MS)
  }
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-05-04T09:00:00') })
  vi.mocked(closePage).mockImplementation(() => leave())
  localStorage.clear()
  storage.set('token', 'doctor')
  toast.value = undefined
  log = []
  stored = doseOf('a1')
  isClosed = false
  readings = undefined
})
afterEach(() => {
  form.page.place = 'gone'
  form.unmount()
  vi.useRealTimers()
})
watch(
  currentDialog,
  (dialog) => {
    const { modal, sheet } = dialog ?? {}
    if (modal) log.push(modal.content ?? modal.title ?? '')
    if (sheet) log.push(`${sheet.title}${sheet.labels.join('/')}`)
  },
  { flush: 'sync' },
)
watch(
  () => toast.value?.text,
  (text) => text && log.push(text),
  { flush: 'sync' },
)

const UPLOADING = '还有1张未上传，完成后自动提交'
const RESTORED = '已恢复5月4日未保存的内容'
const OVERWRITE = '药品刚刚在别处被改过，要换成您填写的吗？'
const MAY_HAVE_ARRIVED = '刚才可能已经提交成功，可先查看，没有再回来提交'
const isNew = { record: undefined }
const unfinished = ({ count }: Dose) => (count ? undefined : '尚未填完，已保存')

test.each<[what: string, steps: string, log: string, options?: FormOptions<Dose>]>([
  // The checks of a save.
  ['an edit goes out, and the page leaves', 'edit b1, save, yes', 'sends b1, 保存成功, leaves'],
  ['… but not with a fault', 'edit b0, save', '请填写数量'],
  ['… nor without a yes to its question', 'edit x1, save, tap 取消', '对x过敏，确定吗？'],
  ['… which is asked once', 'edit x1, save, other a2, tap 确定', '对x过敏，确定吗？, sends x2'],
  ['a picture is waited for', 'photo, save, edit b2, arrive', `${UPLOADING}, sends b2`],
  ['… and a fault that came meanwhile is found', 'photo, save, edit b0, arrive', `${UPLOADING}, 请填写数量`],
  ["a colleague's edit of another field stays", 'edit b1, other a2, save', 'sends b2'],
  ['… of the same one goes with a yes', 'edit b1, other c1, save, tap 换成我的', `${OVERWRITE}, sends b1`],
  [
    '… also with one that was given after a no',
    'edit b1, other c1, save, tap 暂不保存, edit d1, save, tap 换成我的',
    `${OVERWRITE}, ${OVERWRITE}, sends d1`,
  ],
  [
    '… and one that alters the outcome is shown first',
    'edit b1, other a9, save, tap 确定保存',
    '这份记录刚刚在别处被改过，合并后为“大剂量”，确定保存吗？, sends b9',
  ],
  ['… also one that reads otherwise each time', 'readdress, edit b1, save', 'sends b1'],
  ['nothing goes to a deleted record', 'edit b1, delete, save', '未能保存，这份记录暂时无法读取或已被删除'],
  ['… or to a closed one', 'edit b1, close, save', '处方已停用'],
  [
    'what was typed during the save stays',
    'edit b1, save, edit b2, yes, back',
    'sends b1, 保存成功, 保存并离开/暂不保存',
  ],

  // Going back.
  ['back leaves a form without edits', 'back', 'leaves'],
  [
    '… else it asks, and saves',
    'edit b1, back, tap 保存并离开, yes',
    '保存并离开/暂不保存, sends b1, 保存成功, leaves',
  ],
  ['… if nothing is wrong', 'edit b0, back, tap 保存并离开', '保存并离开/暂不保存, 请填写数量'],
  ['… or gives the edits up', 'edit b1, back, tap 暂不保存, reopen', '保存并离开/暂不保存, leaves'],
  ['what is on its way leaves with the yes', 'edit b1, save, back, yes', 'sends b1, 保存成功, leaves'],
  ['… and stays with a no', 'edit b1, save, back, no, back', 'sends b1, 保存并离开/暂不保存'],
  [
    'what still waits is held by the question',
    'photo, save, back, arrive',
    `${UPLOADING}, 还有1张图片未上传保存并离开/暂不保存`,
  ],
  [
    '… goes on with a yes, and out once',
    'photo, save, back, tap 保存并离开, arrive, no',
    `${UPLOADING}, 还有1张图片未上传保存并离开/暂不保存, sends a1`,
  ],
  [
    '… and is stopped by a no',
    'photo, save, back, tap 暂不保存, arrive',
    `${UPLOADING}, 还有1张图片未上传保存并离开/暂不保存, leaves`,
  ],
  [
    '… and can wait for another visit',
    'photo, save, back, tap 保存, reopen',
    `${UPLOADING}, 是否保存当前内容？\n还有1张图片未上传，内容尚未发送继续发送/保存/不保存, leaves, ${RESTORED}`,
    { question: 'keep' },
  ],
  [
    'a new record that may have arrived is not sent again',
    'edit b1, save, lost, back',
    `sends b1, ${MAY_HAVE_ARRIVED}`,
    isNew,
  ],

  // The next visit.
  ['edits outlive the app', 'edit b1, reopen, save', `${RESTORED}, sends b1`],
  [
    '… unless they have arrived',
    'edit b1, save, other b1, reopen, back',
    'sends b1, named as submitted, leaves',
  ],
  [
    'what was submitted is named',
    'edit x1, save, reopen',
    `对x过敏，确定吗？, named as submitted, ${RESTORED}`,
  ],
  ['… but not after a no', 'edit x1, save, tap 取消, reopen', `对x过敏，确定吗？, ${RESTORED}`],
  [
    'a draft can be kept',
    'edit b1, back, tap 保存, reopen',
    `是否保存当前内容？, leaves, ${RESTORED}`,
    { question: 'keep' },
  ],
  ['… or not', 'edit b1, back, tap 不保存, reopen', '是否保存当前内容？, leaves', { question: 'keep' }],
  [
    '… and an unfinished one is',
    'edit b0, back, tap 保存并离开, reopen',
    `保存并离开/暂不保存, 尚未填完，已保存, leaves, ${RESTORED}`,
    { unfinished },
  ],
])('%s: %s', async (_, steps, expected, options) => {
  await play(steps, options)
  expect(log.join(', ')).toBe(expected)
})

test('what was given up with its popup does not come back', async () => {
  const popup = ref(true)
  await play('edit b1, other c1, save, tap 暂不保存', {
    popup,
    closedText: () => (popup.value ? undefined : ''),
  })
  expect(readStoredForm('dose')?.unsaved).toMatchObject({ edited: { drug: 'b' } })
  popup.value = false
  await vi.advanceTimersByTimeAsync(PAUSE_MS)
  expect(readStoredForm('dose')).toBeUndefined()
})
