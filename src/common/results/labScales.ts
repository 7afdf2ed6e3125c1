import { memoize } from './memoize'

// Compares and converts the units of lab values. Laboratories spell one unit in many ways: "×10^9/L", "10*9/L", "G/L"
// and "K/μL" are the same.

/** Replaces the markup that some systems send in lab values and units, as in "&lt;0.1" and "×10<sup>9</sup>/L". */
export const withoutMarkup = (text: string) =>
  text
    .replace(/<sup>(.*?)<\/sup>/gi, '^$1')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')

/** A lab value or unit in plain letters and digits. A raised digit keeps a sign, or 10⁹ would read as 109. */
export const normalisedText = (text: string) =>
  withoutMarkup(text)
    .replace(/[⁻¹²³⁰⁴-⁹]+/g, '^$&')
    .normalize('NFKC')
    .replaceAll('−', '-')
    .trim()

type Worth = Partial<Record<string, number>>

const PREFIXES: Worth = { k: 1e3, m: 1e-3, u: 1e-6, n: 1e-9, p: 1e-12, f: 1e-15 }
const MULTIPLES: Worth = { k: 1e3, 千: 1e3, 万: 1e4, m: 1e6, 百万: 1e6, 亿: 1e8, g: 1e9, giga: 1e9, t: 1e12 }
const PER_LITRE: Worth = { l: 1, dl: 10, '100ml': 10, ml: 1e3, ul: 1e6, mm3: 1e6, nl: 1e9 }
/** What each unit measures, and its size in the first unit of that kind. */
const KINDS: Partial<Record<string, [kind: string, worth: number]>> = {
  g: ['g', 1],
  gm: ['g', 1],
  mol: ['mol', 1],
  u: ['U', 1],
  iu: ['U', 1],
  unit: ['U', 1],
  units: ['U', 1],
  kat: ['U', 6e7],
  eq: ['Eq', 1],
  s: ['s', 1],
  sec: ['s', 1],
  secs: ['s', 1],
  秒: ['s', 1],
}

const oneOf = (words: string[]) => `(${words.join('|')})`
const AMOUNT = new RegExp(`^${oneOf(Object.keys(PREFIXES))}?${oneOf(Object.keys(KINDS))}(?:/(.+))?$`)
const COUNT = new RegExp(`^(?:10e?([1-9]\\d*)|(10+)?${oneOf(Object.keys(MULTIPLES))}?)(?:个|cells?)?/(.+)$`)
/**
 * A count per litre with a misread power of ten, as in "×10^g/L" and "×10°/L": nobody counts by other powers than 6, 9
 * and 12.
 */
const MISREAD_POWER = /^10(?!e?(6|9|12)(个|cells?)?\/).*\/l$/

const CHINESE: Partial<Record<string, string>> = {
  克: 'g',
  升: 'l',
  摩尔: 'mol',
  毫: 'm',
  微: 'u',
  纳: 'n',
  皮: 'p',
}

/**
 * A unit in the one spelling by which units are compared. Small l, capital I and the digit 1 are taken for each other.
 */
const spelt = memoize((unit) =>
  normalisedText(unit)
    .replace(/\s|feu|ddu/gi, '')
    .replace(/^([mμunp])M$/, '$1mol/L')
    .toLowerCase()
    .replaceAll('μ', 'u')
    .replace(/mc(?=[gl]|mol)/g, 'u')
    .replace(/克|升|摩尔|毫|微|纳|皮/g, (name) => CHINESE[name] ?? name)
    .replace(/[.·]?l\^?-1$/, '/l')
    .replace(/g%$/, 'g/dl')
    .replace(/^mm\^?3$/, '/mm3')
    .replace(/^e\+?(?=\d+\/)/, '10e')
    .replace(/^x(?=10)|[^\p{Ll}\p{Lo}\d/%]/gu, '')
    .replace(/[il]u/, 'iu')
    .replace(/mo[i1]/, 'mol')
    .replace(/[i1]$/, 'l')
    .replace(/^(inr|ratio|比值|\/)$/, ''),
)

/**
 * The size of one unit by kind; for a concentration, the amount in one litre. "G/L" has two kinds: it can be a count
 * (10^9 in a litre) or a weight (grams in a litre).
 */
const worthOf = memoize((unit): Worth => {
  const [, prefix = '', name = '', volume = ''] = AMOUNT.exec(unit) ?? []
  const [, power, tens = 1, multiple = '', countedIn = ''] = COUNT.exec(unit) ?? []
  const [kind, worth = 1] = KINDS[name] ?? []
  const perLitre = volume ? PER_LITRE[volume] : 1
  const count =
    (power ? 10 ** Number(power) : Number(tens) * (MULTIPLES[multiple] ?? 1)) * (PER_LITRE[countedIn] ?? 0)
  return {
    ...(kind && perLitre && { [kind]: (PREFIXES[prefix] ?? 1) * worth * perLitre }),
    // Nobody counts single cells in a litre: such a unit has lost its power of ten.
    ...(count > 1 && { count }),
  }
})

/**
 * The weight of one mol, unit or equivalent of a substance, in grams. The first name that occurs in an indicator's
 * title counts.
 */
const WEIGHTS: [name: string, weights: Worth][] = [
  ['血红蛋白', { mol: 16114 }],
  ['胆红素', { mol: 584.7 }],
  ['肌酐', { mol: 113.1 }],
  ['尿素氮', { mol: 28.01 }],
  ['尿素', { mol: 60.06 }],
  ['尿酸', { mol: 168.1 }],
  ['血糖', { mol: 180.2 }],
  ['葡萄糖', { mol: 180.2 }],
  ['胆固醇', { mol: 386.7 }],
  ['甘油三酯', { mol: 885.4 }],
  ['三碘甲状腺原氨酸', { mol: 651 }],
  ['甲状腺素', { mol: 776.9 }],
  ['甲胎蛋白', { U: 1.21e-9 }],
  ['钙', { mol: 40.08, Eq: 20.04 }],
  ['镁', { mol: 24.31, Eq: 12.15 }],
  ['钾', { mol: 39.1, Eq: 39.1 }],
  ['钠', { mol: 22.99, Eq: 22.99 }],
  ['氯', { mol: 35.45, Eq: 35.45 }],
]

/**
 * An indicator's title without the parts that only look like a substance: 降钙素 (calcitonin) is no calcium, and 利钠肽 (BNP)
 * no sodium.
 */
export const withoutNamesakes = (title: string) =>
  title.replace(/[钙钠](?=[素卫调蛋尿肽])|磷(?=[酸脂])|甲状腺素(?=结合)/g, '')

/**
 * How many units in FEU one unit of D-dimer is. Most laboratories weigh the fibrinogen that it came from (FEU), which
 * is twice as much as the D-dimer itself (DDU).
 */
const dimers = (unit: string) => (/ddu/i.test(unit) ? 2 : 1)

const isConcentration = (unit: string) => unit.includes('/')

/**
 * How many of the unit `other` are equal to one `unit`. Undefined if they don't measure the same, or if one is unknown.
 */
export function factorBetween(unit: string, other: string, title = ''): number | undefined {
  const [from, to] = [spelt(unit), spelt(other)]
  const dimerFactor = dimers(unit) / dimers(other)
  if (from.replaceAll('/', '') === to.replaceAll('/', '')) return dimerFactor
  if (MISREAD_POWER.test(from) || MISREAD_POWER.test(to)) return 1
  if (isConcentration(from) !== isConcentration(to)) return undefined
  const [worth, otherWorth] = [worthOf(from), worthOf(to)]
  const same = Object.keys(worth).find((kind) => otherWorth[kind])
  const substance = withoutNamesakes(title)
  const weights: Worth = { g: 1, ...WEIGHTS.find(([name]) => substance.includes(name))?.[1] }
  const inGrams = (amounts: Worth) =>
    Object.entries(amounts)
      .map(([kind, amount = 0]) => amount * (weights[kind] ?? 0))
      .find(Boolean)
  const [amount, otherAmount] = same ? [worth[same], otherWorth[same]] : [inGrams(worth), inGrams(otherWorth)]
  return amount && otherAmount ? Number(((amount / otherAmount) * dimerFactor).toPrecision(12)) : undefined
}

/**
 * Whether a text is a unit. A text that is unknown as a unit still counts if it can be converted to the expected one.
 */
export const isUnit = (text: string, expected: string) =>
  /%|\/\p{L}|^l$/iu.test(text) ||
  Object.keys(worthOf(spelt(text))).length > 0 ||
  (/\p{L}/u.test(text) && factorBetween(text, expected) !== undefined)
