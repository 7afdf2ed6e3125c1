import type { DisplayRule, Form, FormItem, FormOption } from '@/features/forms/api'

const options = (labels: readonly string[], firstScore = 0): FormOption[] =>
  labels.map((label, index) => ({
    id: `option-${index + 1}`,
    label,
    value: label,
    score: firstScore + index,
  }))

const choice = (label: string, labels: readonly string[], ...displayRule: DisplayRule[]): FormItem => ({
  type: 'RadioButton',
  label,
  selectItems: options(labels),
  displayRule,
})

const zeroToTen = (label: string, lowest: string, highest: string): FormItem => ({
  type: 'ScaleItem',
  label,
  selectItems: options([lowest, ...'123456789', highest]),
})

const GRADE = '请选择最符合的情况'
const TREATED = '是否已经用药处理？'
const ADVICE = [
  '属于轻度反应，可以继续目前的治疗，请每天观察，加重时随时联系我们。',
  '属于中度反应，请按出院医嘱对症处理，三天内没有好转请来门诊。',
  '症状较重，请暂停用药，今天就到医院就诊。',
]

/** A form that grades a symptom with its first item. Questions about drugs show only if the patient took any. */
const symptomScale = (id: string, symptom: string, grades: string[]): Form => ({
  id: `form-${id}`,
  title: `${symptom}症状评估`,
  formType: 'Scale',
  indications: [symptom],
  remark: '按第1题分级：1级居家观察，2级对症处理，3级应尽快就诊。',
  formSetting: [
    {
      type: 'RadioButton',
      label: GRADE,
      selectItems: options(grades, 1).map((option, index) => ({
        ...option,
        replyContent: symptom + ADVICE[index],
      })),
    },
    zeroToTen('对日常生活的影响', '没有影响', '无法自理'),
    choice(TREATED, ['是', '否']),
    { type: 'Input', label: '用了什么药？', displayRule: [{ label: TREATED, value: ['是'] }] },
    choice('用药后是否好转？', ['好转', '没有变化', '加重'], { label: TREATED, value: ['是'] }),
    { type: 'Picture', label: '相关照片或报告' },
  ],
})

const OFTEN = ['完全没有', '有几天', '一半以上的日子', '几乎每天']

const frequencyScale = (id: string, title: string, remark: string, questions: string[]): Form => ({
  id: `form-${id}`,
  title,
  formType: 'CommonScale',
  remark,
  formSetting: [
    { type: 'Text', label: '在过去两周里，您有多少时候受到以下问题的困扰？' },
    ...questions.map((question) => choice(question, OFTEN)),
  ],
})

const ratingScale = (id: string, title: string, ...items: FormItem[]): Form => ({
  id: `form-${id}`,
  title,
  formType: 'CommonScale',
  remark: '0分为没有，1-3分为轻度，4-6分为中度，7分及以上为重度。',
  formSetting: items,
})

const questionnaire = (id: string, title: string, ...items: FormItem[]): Form => ({
  id: `form-${id}`,
  title,
  formType: 'Questionnaire',
  formSetting: [...items, { type: 'MultiInput', label: '还有什么想告诉医生的？' }],
})

const MISSED = '过去一周是否漏服过药物？'

// prettier-ignore
const OTHER_SYMPTOMS = [
  '呕吐', '便秘', '乏力', '发热', '咳嗽', '气促', '口腔溃疡', '甲沟炎', '手足麻木', '手足皮肤反应', '食欲下降', '失眠',
  '头晕', '水肿', '腹胀', '关节疼痛', '皮肤瘙痒', '吞咽困难', '心悸',
]

/** The platform's public forms. */
export const FORMS: Form[] = [
  symptomScale('rash', '皮疹', ['皮疹覆盖体表少于10%', '皮疹覆盖体表10%-30%，伴瘙痒', '皮疹覆盖体表超过30%']),
  symptomScale('diarrhoea', '腹泻', [
    '每日大便次数增加少于4次',
    '每日大便次数增加4-6次',
    '每日大便次数增加7次以上',
  ]),
  symptomScale('nausea', '恶心', [
    '食欲降低，进食习惯没有改变',
    '进食减少，体重没有明显下降',
    '几乎无法进食和饮水',
  ]),
  ...OTHER_SYMPTOMS.map((symptom, index) =>
    symptomScale(`symptom-${index + 1}`, symptom, [
      '轻微，不影响日常活动',
      '明显，影响家务或外出',
      '严重，生活不能自理',
    ]),
  ),
  frequencyScale(
    'anxiety',
    '焦虑自评量表（GAD-7）',
    '每题0-3分。5-9分为轻度，10-14分为中度，15分及以上为重度。',
    [
      '感到紧张、焦虑或急切',
      '不能停止或控制担忧',
      '对各种事情担忧过多',
      '很难放松下来',
      '由于不安而无法静坐',
      '容易烦恼或急躁',
      '害怕将有可怕的事发生',
    ],
  ),
  frequencyScale('mood', '抑郁筛查量表（PHQ-2）', '每题0-3分，3分及以上建议进一步评估。', [
    '做事提不起兴趣',
    '感到心情低落',
  ]),
  ratingScale('pain', '疼痛数字评分（NRS）', zeroToTen('过去24小时最痛的程度', '无痛', '剧痛'), {
    type: 'Input',
    label: '疼痛的部位',
    displayRule: [{ label: '过去24小时最痛的程度', value: ['4', '5', '6', '7', '8', '9', '10'] }],
  }),
  ratingScale('fatigue', '疲乏程度评分', zeroToTen('过去一周的疲乏程度', '不疲乏', '极度疲乏')),
  ratingScale('distress', '心理痛苦评分', zeroToTen('过去一周的痛苦程度', '没有痛苦', '极度痛苦')),
  ratingScale('sleep', '睡眠困扰评分', zeroToTen('过去一周受睡眠困扰的程度', '没有困扰', '彻夜难眠')),
  questionnaire('medication', '服药情况问卷', choice(MISSED, ['没有漏服', '漏服过']), {
    type: 'CheckBox',
    label: '漏服的原因',
    selectItems: options(['忘记了', '不良反应难以忍受', '药已用完']),
    displayRule: [{ label: MISSED, value: ['漏服过'] }],
  }),
  questionnaire(
    'diet',
    '饮食与体重问卷',
    choice('近一个月的进食量', ['与平时相同', '减少一些', '不到一半']),
    { type: 'Input', label: '目前体重（kg）' },
  ),
  questionnaire('service', '随访服务满意度问卷', zeroToTen('您对随访服务的满意程度', '很不满意', '非常满意')),
].map((form) => ({ ...form, formUse: 'Platform' }))
