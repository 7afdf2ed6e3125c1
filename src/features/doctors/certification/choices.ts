import type { Category } from '@/common/categories'

/** A chosen department or title: the category's code and name. */
export interface CodedName {
  value: string
  label: string
}

export interface ChoiceNode extends CodedName {
  children?: CodedName[]
}

export const codedNameOf = (value?: string | null, label?: string | null): CodedName => ({
  value: value ?? '',
  label: label ?? '',
})

const asChoice = ({ code, name }: Category) => codedNameOf(code, name)

export const titleChoices = (titles: Category[]): CodedName[] => titles.map(asChoice)

/**
 * The departments for a picker with two columns. One without children appears again in the second column, so that it
 * can be chosen.
 */
export const departmentChoices = (departments: Category[]): ChoiceNode[] =>
  departments.map((department) => ({
    ...asChoice(department),
    children: (department.children?.length ? department.children : [department]).map(asChoice),
  }))

/** The codes on which the columns of a picker must stand to choose this name; empty if the picker does not have it. */
export function pathTo(nodes: ChoiceNode[], label: string): string[] {
  for (const node of nodes) {
    if (!node.children && node.label === label) return [node.value]
    const rest = pathTo(node.children ?? [], label)
    if (rest.length) return [node.value, ...rest]
  }
  return []
}
