import { expect, it } from 'vitest'
import { formatUnit, unitText } from './labUnits'
import { answerWithUnit } from './measures'

it.each([
  ['白细胞（WBC）', '/MM³', 5600, '×10^9/L', 5.6],
  ['白细胞（WBC）', '/mm3', '3200', '×10^9/L', 3.2],
  ['血红蛋白（Hb）', 'mmol/L', 8, 'g/L', 128.88],
  ['尿素氮（BUN）', 'mg/dL', '14', 'mmol/L', 4.998],
  ['游离甲状腺素（FT4）', 'ng/dL', 1.2, 'pmol/L', 15.444],
  ['甲状腺素（TT4）', 'nmol/L', 100, 'ng/ml', 77.7],
  ['三碘甲状腺原氨酸（TT3）', 'nmol/L', 2, 'ng/ml', 1.2987],
  ['D二聚体（D_D或DD）', 'ng/mL', 500, 'ug/mL', 0.5],
  ['D二聚体（D_D或DD）', 'ng/mL', '<0.5', 'ng/mL', '<0.5'],
  ['癌胚抗原（CEA）', '\u00b5g/L', 5, 'ng/mL', 5],
  ['促甲状腺激素（TSH）', '\u00b5lU/ml', 2, '\u03bclU/ml', 2],
  ['癌胚抗原（CEA）', 'ng/L', 0.04, 'ng/mL', 0.00004],
  ['白细胞(WBC)', '/mm³', 1.234567, '/mm³', 1.2346],
  ['白细胞（WBC）', '×10^9/L', '5.60', '×10^9/L', '5.60'],
  ['白细胞（WBC）', '/mm³', 0, '/mm³', 0],
  ['白细胞（WBC）', undefined, 5600, '', 5600],
])('converts %s in %s of %s, and only once', (title, givenUnit, givenValue, unit, value) => {
  expect(formatUnit(title, givenUnit, givenValue)).toEqual({ title, unit, value })
  expect(formatUnit(title, unit, value)).toEqual({ title, unit, value })
})

it.each([
  ['×10^9/L', '×10⁹/L'],
  ['*10^12/L', '×10¹²/L'],
  ['g/L', 'g/L'],
])('shows the unit %s as %s', (unit, text) => expect(unitText(unit)).toBe(text))

// prettier-ignore
it.each([
  ['mg', ['0.21g', '80mg qd', '40mg d1-3', '400mg/m2 iv+2400mg/m2 civ46h', '2片', 'AUC=5', 'AUC5', '130MG']],
  ['Gy', ['6000cGy', '60Gy/30f']],
  ['mm', ['1.4cm', '3.8cm×2.1cm']],
])('adds no %s to what has its own unit', (unit, answers) => {
  for (const answer of answers) expect(answerWithUnit(answer, unit)).toBe(answer)
})

it.each([
  ['75 d1', '75mg d1'],
  ['1.5bid', '1.5mg bid'],
  ['130(85mg/m²)', '130mg (85mg/m²)'],
])('puts the unit into %s', (answer, text) => expect(answerWithUnit(answer, 'mg')).toBe(text))

it.each(['240', '1,600', '<5', '约12', '11×9', '11x9', '2E3', '1.2×10^3', '5-10'])(
  'adds the unit to %s',
  (answer) => expect(answerWithUnit(answer, 'mm')).toBe(`${answer}mm`),
)
