import type { Physician } from './user'

type Colleague = Pick<Physician, 'name' | 'departmentName' | 'positionName'>

/**
 * A colleague's name. If a second one in the `team` has the same name, it comes with department and title:
 * "苏婉清（肿瘤科，主治医师）".
 */
export function distinctColleagueName(
  { name = '', departmentName, positionName }: Colleague,
  team: readonly Colleague[],
) {
  const isShared = team.filter((each) => each.name === name).length > 1
  const facts = isShared ? [departmentName, positionName].filter(Boolean).join('，') : ''
  return facts ? `${name}（${facts}）` : name
}
