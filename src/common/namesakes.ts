import { halfWidth } from './text'
import type { Physician } from './user'

type Fact<Row> = (row: Row) => string | undefined

/**
 * A name with what tells its bearer from the others who have it, "苏婉清（肿瘤科）", or alone where nobody else has. Of the
 * facts only those count that leave fewer of them to be meant.
 */
export function nameWithFacts<Row>(
  row: Row,
  others: readonly Row[],
  nameIn: Fact<Row>,
  facts: readonly Fact<Row>[],
) {
  const name = nameIn(row)
  if (!name) return ''
  // Two names that look the same are the same.
  const look = halfWidth(name)
  let alike = others.filter((other) => halfWidth(nameIn(other) ?? '') === look)
  const telling = facts.flatMap((factIn) => {
    const fact = factIn(row)
    const left = alike.filter((other) => factIn(other) === fact)
    if (!fact || left.length === alike.length) return []
    alike = left
    return fact
  })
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
