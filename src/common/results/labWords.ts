import { normalisedText } from './labScales'

// Reads results that laboratories give in words: "偏高", "3+", "未见癌细胞", or the germ that they found.

/** How the laboratory itself judges a result. */
export type Mark = 'high' | 'low' | 'abnormal' | 'normal'

/** The pattern for "正常值" and its like, as in ">正常值" and "正常下限以下". */
const usual = (limit: string) => `正常(?:参考|范围|值|${limit})*`
const HIGH = `[偏过升增稍略]高|上升|增[多加]|(?:高于|大于|超过)(?![\\d.])|[>≥≧》〉]=?${usual('上限')}$|${usual('上限')}以上`
const LOW = `[偏过降减稍略]低|下降|减少|(?:低于|小于)(?![\\d.])|[<《〈]${usual('下限')}$|${usual('下限')}以下`
const ODD = '阳性|反应性|异常|危急|可疑|超出'
/** Words for a result that is only near to normal, which counts as abnormal. */
const NEARLY = '(?:接近|趋[于近向])(?:正常|阴性)(?![上下高低])'
const FOUND = '检[出到](?!限)|检测[出到]|查[出到见]|找到|发现|(?:培养|分离)[出到]'

/**
 * Words that deny whatever follows in their clause, as in "未检出沙门氏菌" and "不升高". What is only named so, such as 未结合胆红素,
 * 无机磷 or 无乳链球菌, denies nothing. Blood that does not clot is no good news.
 */
const DENIAL = new RegExp(
  `(?:不[高低]|(?:[未无不非]|没有?)(?:能|明[显确]|显著|确切|特殊|其他|任何|提示有?)*` +
    `(?:${HIGH}|${LOW}|${ODD}|(?:${FOUND}|见)(?!正常|凝固)|生长|特?殊|(?:致病|细|真|[需厌]氧)?菌(?!性)))[^、]*`,
)

/** The words for each mark in a laboratory's text. The first pattern that matches a clause counts. */
const MARKS: [mark: Mark, words: RegExp][] = [
  ['normal', /^[^及和与不非]*正常.{0,5}菌群(生长)?$/],
  ['high', new RegExp(`^(h+|hi|high|高)$|[↑▲△]|${HIGH}`)],
  ['low', new RegExp(`^(l+|lo|low|低)$|[↓▼▽]|${LOW}`)],
  ['abnormal', new RegExp(`^([*!]+|pos|positive|abnormal)$|${ODD}|${FOUND}|${NEARLY}|[不非未].{0,2}正常`)],
  ['abnormal', /^\+[1-4]$|[+±]$|^\+\/?-$|^[微少大多]量|少许|满视野|(^|可|下)见(?!报告|备注|附|说明)/],
  ['normal', /^(n|norm|normal|neg|negative|-)$|^(?!.*(革兰|弱|非)).*阴性$|正常(参考|范围|值|之?内)*$/],
]

/** Tests that look for germs or cells: whatever they have found counts as abnormal. */
const SEARCH = /培养|涂片|镜检|染色(?!体)|细菌|真菌/
const NOTHING_YET = /^[^\p{L}]*$|^n\/a$|^无$|待|未[做送测]|培养中|报告|标本|不合格/u
/** A clause that says only how much, how long or where was looked. */
const ASIDE = /^[^\p{L}+±]*\d[^\p{L}+±]*$|(培养|涂片|镜检|染色|计数|\d(天|日|小?时|h))(后|内)?:?$/u

function markOfClause(clause: string, title: string): Mark | undefined {
  const rest = clause.replace(DENIAL, '')
  const mark = MARKS.find(([, words]) => words.test(rest))?.[0]
  if (mark || rest !== clause) return mark ?? 'normal'
  return SEARCH.test(title) && !NOTHING_YET.test(clause) ? 'abnormal' : undefined
}

const marksIn = (text: string, title = '') =>
  text
    .replace(/[*!↑▲△↓▼▽]+/g, ' $& ')
    .replace(/([<>=≥≧《》〈〉])\s+/g, '$1')
    .split(/[\s,;。]+|、(?=[未无没])|但/)
    .filter((clause) => clause && !ASIDE.test(clause))
    .map((clause) => markOfClause(clause, title))

/**
 * Splits a laboratory's text into the text itself and its notes in brackets. A text that is only a bracket counts as
 * the text itself.
 */
export function withoutNotes(text: string): [said: string, notes: string] {
  const notes: string[] = []
  const said = text.replace(/(^|[^/])[([【]([^)\]】]*)[)\]】]?/g, (_, before: string, note: string) => {
    notes.push(note)
    return `${before} `
  })
  return said.trim() ? [said.trim(), notes.join(' ')] : [notes.join(' '), '']
}

/** Swaps "阳性" and "阴性" in a text about the Rh factor, for which positive is normal. */
const turned = (text: string) => text.replace(/[阳阴+-]/g, (sign) => '阴阳-+'['阳阴+-'.indexOf(sign)] ?? '')

/**
 * How a laboratory's text judges the result. It is normal only if every clause is normal. A note in brackets can add a
 * mark; a note without one is ignored.
 */
export function markIn(text: string, title = ''): Mark | undefined {
  const plain = normalisedText(text).toLowerCase()
  const [said, notes] = withoutNotes(/\brh(?!.*抗体)/i.test(`${title} ${plain}`) ? turned(plain) : plain)
  const marks = marksIn(said, title)
  const all = [...marks, ...marksIn(notes)]
  const worst = (['high', 'low', 'abnormal'] as const).find((mark) => all.includes(mark))
  return worst ?? (marks.length && marks.every(Boolean) ? 'normal' : undefined)
}
