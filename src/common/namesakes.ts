import { halfWidth } from './text'
import type { Physician } from './user'

/** A name in the form in which names are compared. Two names that look the same give the same text. */
export const comparableName = (name = '') => halfWidth(name)

type Fact<Row> = (row: Row) => string | undefined

/**
 * Of the `facts` about a person, such as department or disease, those that tell this person apart from `others`. A fact
 * that rules out none of them is left out.
 */
function factsApart<Row>(row: Row, others: readonly Row[], facts: readonly Fact<Row>[]) {
  let alike = others
  return facts.flatMap((factIn) => {
    const fact = factIn(row)
    const left = alike.filter((other) => factIn(other) === fact)
    if (!fact || left.length === alike.length) return []
    alike = left
    return fact
  })
}

/**
 * A name, followed by what distinguishes this person from others of the same name: "苏婉清（肿瘤科）". Without such others,
 * only the name.
 */
function nameWithFacts<Row>(
  row: Row,
  others: readonly Row[],
  nameIn: Fact<Row>,
  facts: readonly Fact<Row>[],
) {
  const name = nameIn(row)
  if (!name) return ''
  const look = comparableName(name)
  const namesakes = others.filter((other) => comparableName(nameIn(other)) === look)
  const telling = factsApart(row, namesakes, facts)
  return telling.length ? `${name}（${telling.join('，')}）` : name
}

type Colleague = Pick<Physician, 'name' | 'departmentName' | 'positionName' | 'careSiteName'>

/**
 * A colleague's name. If somebody else in `others` has the same name, it comes with the department, title or hospital.
 */
export const distinctColleagueName = (colleague: Colleague, others: readonly Colleague[]) =>
  nameWithFacts(colleague, others, ({ name }) => name, [
    ({ departmentName }) => departmentName,
    ({ positionName }) => positionName,
    ({ careSiteName }) => careSiteName,
  ])
