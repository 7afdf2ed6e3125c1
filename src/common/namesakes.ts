import { halfWidth } from './text'
import type { Physician } from './user'

/** What a name looks like: two names of one look can't be told apart. */
export const comparableName = (name = '') => halfWidth(name)

type Fact<Row> = (row: Row) => string | undefined

/** The facts that tell a row from others that look like it. A fact counts only if it leaves fewer of them. */
export function factsApart<Row>(row: Row, others: readonly Row[], facts: readonly Fact<Row>[]) {
  let alike = others
  return facts.flatMap((factIn) => {
    const fact = factIn(row)
    const left = alike.filter((other) => factIn(other) === fact)
    if (!fact || left.length === alike.length) return []
    alike = left
    return fact
  })
}

/** A name with what tells its bearer from the others who have it, "苏婉清（肿瘤科）", or alone where nobody else has. */
export function nameWithFacts<Row>(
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

/** Which colleague is meant, where another one in the same list or question may have that name. */
export const colleagueAmong = (colleague: Colleague, others: readonly Colleague[]) =>
  nameWithFacts(colleague, others, ({ name }) => name, [
    ({ departmentName }) => departmentName,
    ({ positionName }) => positionName,
    ({ careSiteName }) => careSiteName,
  ])
