import { computed, reactive, ref, watch } from 'vue'
import { dayOf, formatDate } from '@/common/dates'
import { redrawEvery } from '@/common/runningTime'
import { create } from '@/common/server/create'
import { notSentError, request, write } from '@/common/server/httpClient'
import { hasGoneOut } from '@/common/server/unansweredCalls'
import { recordOf } from '@/composables/recordOf'
import type { Agree } from '@/composables/useEdits'
import { useForm, type FormOptions } from '@/composables/useForm'
import { useLoader, type Loader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { showFault } from '@/runtime/fault'
import { msg } from '@/runtime/toast'
import type { PatientMedicalRecord } from '../api'
import { loadRecords } from '../loadRecords'
import type { EvaluationRecord } from './api'
import { earlyDoubt, lesionDoubt, replacementDoubt } from './doubts'
import {
  conclusionText,
  dayFault,
  formFault,
  progressionPrompt,
  startingForm,
  type EvaluationForm,
  type EvaluationStart,
} from './form'
import { ASSESSMENTS, picturesOf, titleOf } from './nodes'
import { dayText, isSameEvaluation, successorOf } from './successor'
import { loadStages } from './useStages'
import { positionLabel, type Position } from './positions'
import { evaluateImageOf, evaluationModel } from './writer'

export const PC_NOTICE = '完整评价请登录Tavio-PC端创建或修改'

const NAMES = {
  day: '评价日期',
  positions: '病灶位置',
  ...Object.fromEntries(ASSESSMENTS.map((assessment) => [assessment, titleOf(assessment)])),
}

const LOADING = { showLoading: true }

/** An edit goes by line and day, so that it is found again in an evaluation that has taken the place of the edited one. */
const draftNameOf = ({ id, patientId, stage, diagnosisTime }: EditorOptions['about'], teamId: string) =>
  id && !diagnosisTime ? id : [patientId, diagnosisTime || teamId, stage].join('-')

/** Whether it went out from here, and got no answer. With pictures that somebody has added since, it is theirs too. */
const isOwnLost = (row: PatientMedicalRecord) =>
  hasGoneOut(
    '/patient/medical-record/add',
    (sent) =>
      sent.patientId === row.patientId &&
      sent.parseResult === row.parseResult &&
      picturesOf(sent).length === picturesOf(row).length &&
      isSameEvaluation(row, sent),
  )

interface EditorOptions extends Pick<FormOptions<object>, 'done' | 'delay' | 'leave'> {
  /** What is known of the edited record before it has come, or for whom and in which stage one is added. */
  about: Partial<Pick<EvaluationRecord, 'id' | 'patientId' | 'stage' | 'diagnosisTime'>>
  /** Without an id, one is added. */
  load: (id?: string) => Promise<EvaluationStart | undefined>
  withPictures: boolean
}

function today() {
  redrawEvery('day')
  return formatDate(Date.now())
}

/** One evaluation from loading to saving, for the page and the sheet alike. */
export function useEvaluationEditor({ about, load, withPictures, ...saved }: EditorOptions) {
  const team = useTeam()
  const screen = useScreen()
  /** Edits of an evaluation that is filled in anew meanwhile go on in the new one. */
  let { id } = about
  const start: Loader<EvaluationStart> = useLoader(async () => {
    const found = await load(id)
    if (found || !id) return found
    const former = { ...about, ...(start.data && start.data.edited) }
    const other = await successorOf({ ...former, id })
    if (!other) return void msg('未找到该疗效评价，可能已被删除')
    id = other.id
    msg(`这一天的评价已在别处重新填写${isEdited() ? '，您的修改已合并' : ''}`)
    return load(id)
  })
  const form = ref(startingForm({ patientId: '', stage: {}, root: {} }))

  /** The save may move the end of the stage. The blue button is for thinking again. */
  function mayMoveEnd(loaded: EvaluationStart, agree: Agree) {
    const prompt = progressionPrompt(loaded, form.value)
    return !prompt || agree(prompt, async () => (await screen.askEither(prompt)) === false)
  }

  /** The evaluation that would be replaced, as it stood when the doctor was asked. */
  let replacing = ''
  /**
   * What the evaluation would take the place of, in words; false if it may not. The server is asked without the pictures:
   * these may still be on their way, or be taken out again. If it refuses to say, the records do.
   */
  async function replacementBy(loaded: EvaluationStart) {
    const model = evaluationModel(loaded, form.value, team.id)
    const reply = await request('/patient/medical-record/addCheck', { model }, { showError: 'network' })
    if (reply.success) {
      if (reply.data === false) msg('已存在这一天的疗效评价，请勿重复添加')
      if (reply.data !== true) return reply.data === undefined && ''
    }
    const { patientId, stage, edited } = loaded
    const [records, stages] = await Promise.all([
      loadRecords({ role: 'doctor', patientId }, 'Evaluation'),
      loadStages({ patientId, teamId: team.id }),
    ])
    if (!reply.success && !records) throw notSentError()
    const others = (records ?? []).filter(
      ({ id, diagnosisTime }) => id !== edited?.id && dayOf(diagnosisTime) === form.value.day,
    )
    // It is corrected, and not replaced.
    if (others.some(isOwnLost) || (!reply.success && !others.length)) return ''
    const replaced = others.find((other) => other.stage === stage.stage) ?? others[0]
    replacing = JSON.stringify([replaced?.id, replaced?.parseResult, replaced?.evaluateImage])
    return replacementDoubt(replaced, stages ?? [], loaded, form.value)
  }

  const modelOf = (loaded: EvaluationStart) => {
    const model = evaluationModel(loaded, form.value, team.id)
    return withPictures ? { ...model, evaluateImage: evaluateImageOf(form.value) } : model
  }

  const ownDayFault = () => start.data && !start.data.edited && dayFault(form.value.day, start.data)

  /** A progression that stood in the way may have been taken back since the page was opened. */
  async function isDayFree() {
    if (!ownDayFault()) return true
    await start.reload()
    const text = ownDayFault()
    if (text) showFault({ field: 'day', text })
    return !text
  }

  async function prepare(_draft: EvaluationForm, agree: Agree) {
    if (!(await isDayFree())) return false
    const loaded = start.data
    if (!loaded || !(await mayMoveEnd(loaded, agree))) return false
    const { day } = form.value
    const isMoved = day !== loaded.edited?.diagnosisTime
    const replacement = isMoved ? await replacementBy(loaded) : ''
    if (replacement === false) return false
    const doubts = [lesionDoubt(loaded, form.value), isMoved && earlyDoubt(loaded.stage, day), replacement]
    const content = doubts.filter(Boolean).join('\n')
    const confirmText = replacement ? '确定覆盖' : '确定保存'
    const ask = () => screen.ask({ content, cancelText: '我再想想', confirmText })
    return !content || agree({ content: replacement ? content + replacing : content }, ask)
  }

  async function send() {
    if (!start.data) return false
    const model = modelOf(start.data)
    const update = (id?: string) =>
      write('/patient/medical-record/update', { model: { ...model, id } }, LOADING)
    const { patientId, edited } = start.data
    if (edited) return (await update(edited.id)).success
    // Any other of that day gives way to the new one, which the doctor has agreed to.
    const rows = async () =>
      (await loadRecords({ role: 'doctor', patientId }, 'Evaluation'))
        ?.filter(isOwnLost)
        .map(({ id, stage, diagnosisTime, createTime }) => ({ id, stage, diagnosisTime, createTime }))
    const known = { rows, isSame: isSameEvaluation, update, textOf: dayText }
    return (await create('/patient/medical-record/add', { model }, known, LOADING)).success
  }

  /** Stands for a day that nobody has chosen. */
  const proposed = ref('')
  const { save, isEdited } = useForm(form, send, {
    ...saved,
    faultOf: formFault,
    prepare,
    record: recordOf(start, startingForm),
    names: NAMES,
    texts: { positions: (positions: Position[]) => positions.map(positionLabel).join('、') },
    loose: ['answers', 'pictures'],
    // The pictures of each part.
    codes: ASSESSMENTS,
    outcome: conclusionText,
    edits: ({ day, ...rest }) => [day === proposed.value ? '' : day, rest],
    draftKey: `evaluation-${draftNameOf(about, team.id)}`,
  })
  // It follows the calendar until something is entered, and then stays the day of that.
  watch([() => start.data, today], ([loaded, day]) => {
    if (!loaded || loaded.edited || isEdited()) return
    proposed.value = day
    form.value.day = day
  })

  const isIncomplete = computed(() => !!formFault(form.value))
  return reactive({ start, form, isEdited, isIncomplete, save })
}
