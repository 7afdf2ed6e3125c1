import { computed, reactive, ref, watch } from 'vue'
import { dayOf, formatDate } from '@/common/dates'
import { areEqual } from '@/common/edits/merge'
import { redrawEvery } from '@/common/runningTime'
import { create } from '@/common/server/create'
import { notSentError, request } from '@/common/server/httpClient'
import { hasGoneOut } from '@/common/server/unansweredCalls'
import { write } from '@/common/server/write'
import { recordOf, useForm, type Agree, type FormOptions } from '@/composables/useForm'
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
import { ASSESSMENTS, picturesOf, assessmentTitle } from './nodes'
import { dayText, isSameEvaluation, successorOf } from './successor'
import { loadStages } from './useStages'
import { positionLabel, type Position } from './positions'
import { evaluateImageOf, evaluationModel } from './writer'

/** The hint that a full evaluation is made or changed in the PC client. */
export const PC_NOTICE = '完整评价请登录Tavio-PC端创建或修改'

const NAMES = {
  day: '评价日期',
  positions: '病灶位置',
  ...Object.fromEntries(ASSESSMENTS.map((assessment) => [assessment, assessmentTitle(assessment)])),
}

const LOADING = { showLoading: true }

/**
 * The key under which the unsaved evaluation is stored. For an edit it is made of stage and day, not of the id. So the
 * draft is found again if another evaluation has replaced the edited one.
 */
const draftNameOf = ({ id, patientId, stage, diagnosisTime }: EditorOptions['about'], teamId: string) =>
  id && !diagnosisTime ? id : [patientId, diagnosisTime || teamId, stage].join('-')

/**
 * Whether a stored evaluation comes from an earlier save by this doctor that got no answer, or from this form. Not if
 * its number of pictures has changed, since a colleague has then worked on it.
 */
const isOwnLost = (row: PatientMedicalRecord, options?: { fromHere: boolean }) =>
  hasGoneOut(
    '/patient/medical-record/add',
    (sent) =>
      sent.patientId === row.patientId &&
      areEqual(sent.parseResult, row.parseResult) &&
      picturesOf(sent).length === picturesOf(row).length &&
      isSameEvaluation(row, sent),
    options,
  )

interface EditorOptions extends Pick<FormOptions<object>, 'done' | 'delay' | 'leave'> {
  /** What is known of the edited evaluation before it has loaded. For a new one: its patient and stage. */
  about: Partial<Pick<EvaluationRecord, 'id' | 'patientId' | 'stage' | 'diagnosisTime'>>
  /** Loads the evaluation with this id. Without an id, loads what a new one starts from. */
  load: (id?: string) => Promise<EvaluationStart | undefined>
  withPictures: boolean
}

function today() {
  redrawEvery('day')
  return formatDate(Date.now())
}

/** Loads, edits and saves one evaluation, for the page and for the sheet. */
export function useEvaluationEditor({ about, load, withPictures, ...saved }: EditorOptions) {
  const team = useTeam()
  const screen = useScreen()
  /**
   * The id of the edited evaluation. If a colleague has replaced it, the new one's id: the doctor's edits are merged
   * into that one.
   */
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

  /**
   * Asks before a save that moves the end of the treatment stage. The blue button returns to the form, so the answer
   * `false` goes on with the save.
   */
  function mayMoveEnd(loaded: EvaluationStart, agree: Agree) {
    const prompt = progressionPrompt(loaded, form.value)
    return !prompt || agree(prompt, async () => (await screen.askEither(prompt)) === false)
  }

  /**
   * The content of the evaluation that would be replaced. If it changes after the doctor has agreed, he is asked again.
   */
  let replacing = ''
  /**
   * Asks the server whether the save would replace another evaluation. Gives the warning about that, empty text if
   * there is none, and false if the save is not allowed. The pictures are left out, since they may still be uploading.
   * If the server refuses to answer, the patient's records are searched for that day.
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
    // The evaluation of that day comes from an earlier save of this form that got no answer. It is updated, so nothing
    // is replaced. For another form it is one like any other: the doctor has seen it in the list since.
    const isOfThisForm = others.some((other) => isOwnLost(other, { fromHere: true }))
    if (isOfThisForm || (!reply.success && !others.length)) return ''
    const replaced = others.find((other) => other.stage === stage.stage) ?? others[0]
    replacing = JSON.stringify([replaced?.id, replaced?.parseResult, replaced?.evaluateImage])
    return replacementDoubt(replaced, stages ?? [], loaded, form.value)
  }

  const modelOf = (loaded: EvaluationStart) => {
    const model = evaluationModel(loaded, form.value, team.id)
    return withPictures ? { ...model, evaluateImage: evaluateImageOf(form.value) } : model
  }

  const ownDayFault = () => start.data && !start.data.edited && dayFault(form.value.day, start.data)

  /**
   * Whether the chosen day is allowed. Before it is refused, the stage is loaded again: the progression that ended it
   * may have been withdrawn.
   */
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
    // Only an evaluation from the doctor's own save that got no answer is updated. Any other one of that day is
    // replaced, as he has agreed.
    const rows = async () =>
      (await loadRecords({ role: 'doctor', patientId }, 'Evaluation'))
        ?.filter((row) => isOwnLost(row))
        .map(({ id, stage, diagnosisTime, createTime }) => ({ id, stage, diagnosisTime, createTime }))
    const known = { rows, isSame: isSameEvaluation, update, textOf: dayText }
    return (await create('/patient/medical-record/add', { model }, known, LOADING)).success
  }

  /** The day that the form for a new evaluation has proposed. It does not count as an edit. */
  const proposed = ref('')
  const { save, isEdited } = useForm(form, send, {
    ...saved,
    faultOf: formFault,
    prepare,
    record: recordOf(start, startingForm),
    names: NAMES,
    texts: { positions: (positions: Position[]) => positions.map(positionLabel).join('、') },
    mergeByPart: ['answers', 'pictures'],
    // The picture lists of the assessments. Their entries are merged one by one.
    mergeByEntry: ASSESSMENTS,
    outcome: conclusionText,
    edits: ({ day, ...rest }) => [day === proposed.value ? '' : day, rest],
    draftKey: `evaluation-${draftNameOf(about, team.id)}`,
  })
  // The proposed day is always today, until the doctor enters something.
  watch([() => start.data, today], ([loaded, day]) => {
    if (!loaded || loaded.edited || isEdited()) return
    proposed.value = day
    form.value.day = day
  })

  const isIncomplete = computed(() => !!formFault(form.value))
  return reactive({ start, form, isEdited, isIncomplete, save })
}
