import { computed, reactive, ref, watch } from 'vue'
import { dayOf, formatDate } from '@/common/dates'
import { areEqual } from '@/common/edits/merge'
import { redrawEvery } from '@/common/runningTime'
import { create } from '@/common/server/create'
import { request } from '@/common/server/httpClient'
import { hasGoneOut } from '@/common/server/unansweredCalls'
import { write } from '@/common/server/write'
import { recordOf, useForm, type Agree, type FormOptions } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { showFault } from '@/runtime/fault'
import { msg } from '@/runtime/toast'
import type { PatientMedicalRecord, RecordModel } from '../api'
import { loadRecords } from '../loadRecords'
import type { EvaluationRecord } from './api'
import { PD } from './conclusion'
import {
  completeAnswers,
  dayFault,
  formFault,
  progressionPrompt,
  startingForm,
  type EvaluationForm,
  type EvaluationStart,
} from './form'
import { ASSESSMENTS, assessmentTitle } from './nodes'
import { positionLabel, type Position } from './positions'
import { evaluateImageOf, evaluationModel, lostLesions } from './writer'

/** The hint that a full evaluation is made or changed in the PC client. */
export const PC_NOTICE = '完整评价请登录Tavio-PC端创建或修改'

const NAMES = {
  day: '评价日期',
  positions: '病灶位置',
  ...Object.fromEntries(ASSESSMENTS.map((assessment) => [assessment, assessmentTitle(assessment)])),
}

const LOADING = { showLoading: true }
const REPLACING = {
  content: '已存在这一天的录入数据，是否覆盖现有疗效评价？',
  cancelText: '我再想想',
  confirmText: '确定覆盖',
}

/**
 * The key under which the unsaved evaluation is stored. For an edit it is made of stage and day, not of the id. So the
 * draft is found again if another evaluation has replaced the edited one.
 */
const draftNameOf = ({ id, patientId, stage, diagnosisTime }: EditorOptions['about'], teamId: string) =>
  id && !diagnosisTime ? id : [patientId, diagnosisTime || teamId, stage].join('-')

type Evaluated = Pick<Partial<RecordModel>, 'stage' | 'diagnosisTime' | 'diagnosisTimeObj'>
const dayText = ({ diagnosisTimeObj, diagnosisTime }: Evaluated) => dayOf(diagnosisTimeObj ?? diagnosisTime)
/** Whether two rows stand for the same evaluation. A patient has one for each treatment stage and day. */
const isSameEvaluation = (one: Evaluated, other: Evaluated) =>
  one.stage === other.stage && dayText(one) === dayText(other)

/** Whether a stored evaluation comes from an earlier save by this doctor that got no answer. */
const isOwnLost = (row: PatientMedicalRecord) =>
  hasGoneOut(
    '/patient/medical-record/add',
    (sent) =>
      sent.patientId === row.patientId &&
      areEqual(sent.parseResult, row.parseResult) &&
      isSameEvaluation(row, sent),
  )

interface EditorOptions extends Pick<FormOptions<object>, 'done' | 'delay' | 'leave'> {
  /** What is known of the edited evaluation before it has loaded. For a new one: its patient and stage. */
  about: Partial<Pick<EvaluationRecord, 'id' | 'patientId' | 'stage' | 'diagnosisTime'>>
  /** Loads the evaluation, or what a new one starts from. */
  load: () => Promise<EvaluationStart | undefined>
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
  const start = useLoader(load)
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
   * Asks before a save that replaces another evaluation of the chosen day. If the server can't tell whether there is
   * one, nothing is saved.
   */
  async function mayReplace(loaded: EvaluationStart, agree: Agree) {
    if (form.value.day === loaded.edited?.diagnosisTime) return true
    const model = evaluationModel(loaded, form.value, team.id)
    const reply = await request('/patient/medical-record/addCheck', { model })
    if (!reply.success) return false
    if (reply.data === false) return msg('已存在这一天的疗效评价，请勿重复添加')
    return !reply.data || agree(REPLACING)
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
    const { stageDesc = '当前阶段', startTime } = loaded.stage
    // A progression ends its line of treatment. One from before the line belongs to the last one.
    if (completeAnswers(form.value).overall === PD && day < dayOf(startTime)) {
      const content = `疾病进展日期${day}早于${stageDesc}的开始日期${dayOf(startTime)}，确定保存？`
      if (!(await agree({ content }))) return false
    }
    const lost = lostLesions(loaded, form.value)
    if (lost && !(await agree({ content: `已测量的新病灶将被删除：${lost}，确定保存？` }))) return false
    return mayReplace(loaded, agree)
  }

  async function send() {
    if (!start.data) return false
    const model = modelOf(start.data)
    const update = (id?: string) =>
      write('/patient/medical-record/update', { model: { ...model, id } }, LOADING)
    const { patientId, edited } = start.data
    if (edited) return (await update(edited.id)).success
    // Only an evaluation from the doctor's own save that got no answer is updated. Any other one of that day is
    // replaced, as agreed.
    const rows = async () =>
      (await loadRecords({ role: 'doctor', patientId }, 'Evaluation'))
        ?.filter(isOwnLost)
        .map(({ id, stage, diagnosisTime, createTime }) => ({ id, stage, diagnosisTime, createTime }))
    const known = { rows, isSame: isSameEvaluation, update }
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
    outcome: (merged) => completeAnswers(merged).overall,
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
