import type { ParseNode, PatientMedicalRecord } from './api'

// Trees and records for tests.

/** Makes a node of a record's tree: `node('剂量', '240')`, `node('药物', [ … ])` or `node('基因名称', 'EGFR', [ … ])`. */
export function node(
  title: string,
  ...parts: (ParseNode[] | string | number | null | ParseNode)[]
): ParseNode {
  const membersOf = (part: (typeof parts)[number]): ParseNode => {
    if (Array.isArray(part)) return { children: part }
    return part !== null && typeof part === 'object' ? part : { value: part }
  }
  return Object.assign({ title, controlType: 'Text' }, ...parts.map(membersOf))
}

/** Makes a field of a record's tree for each title and value. */
export const fields = (values: Record<string, string | number | null>) =>
  Object.entries(values).map(([title, value]) => node(title, value))

export function record(id: string, roots: ParseNode[], rest: Partial<PatientMedicalRecord> = {}) {
  const template = { parseTemplateName: roots[0]?.title, parseResult: JSON.stringify(roots) }
  return { id, diagnosisTime: '2025-03-01', isExportForMeeting: true, ...template, ...rest }
}

export const labItem = (title: string, value: string | number, unitValue = '', ...more: ParseNode[]) =>
  node(title, [node('检查结果', value, { unitValue }), ...more])

export const panel = (title: string, ...items: ParseNode[]) => node(title, [node('项目', items)])

export const diagnoses = (...names: string[]) =>
  node('诊断', [
    node(
      '信息',
      names.map((name) => node('条目', fields({ 疾病名称: name }))),
    ),
  ])
