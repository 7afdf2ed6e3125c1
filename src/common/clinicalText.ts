/** Chemotherapy regimens and the drugs that make them, in the order they are named. */
const REGIMENS = {
  NP: ['去甲长春花碱', '顺铂'],
  TC: ['紫杉醇', '卡铂'],
  GP: ['吉西他滨', '顺铂'],
  AP: ['培美曲塞', '顺铂'],
  EP: ['足叶乙苷', '顺铂'],
  EC: ['足叶乙苷', '卡铂'],
  IC: ['伊立替康', '卡铂'],
  IP: ['伊立替康', '顺铂'],
  GC: ['吉西他滨', '卡铂'],
  DP: ['多西他赛', '顺铂'],
  DC: ['多西他赛', '卡铂'],
  AC: ['培美曲塞', '卡铂'],
  TP: ['紫杉醇', '顺铂'],
}

/** The names of the regimens whose drugs are all among these. */
export function formatScheme(drugs?: readonly string[] | null): string[] {
  return Object.entries(REGIMENS)
    .filter(([, needed]) => needed.every((drug) => drugs?.includes(drug)))
    .map(([name]) => name)
}

export function getSex(code?: string | null): string {
  if (code === 'Man') return '男'
  return code === 'Woman' ? '女' : '未知'
}

/** A disease as lists show it: "肺小结节待查" loses its "待查". */
export function showDiseases(disease?: string | null, fallback?: string | null): string {
  if (!disease) return fallback ?? ''
  return disease.includes('肺小结节待查') ? disease.replace('待查', '') : disease
}

/** The unit of a parse-tree node: the chosen one, or the only one on offer. */
export function getUnit(node?: { unitValue?: string | null; units?: readonly string[] | null }): string {
  return node?.unitValue || (node?.units?.length === 1 && node.units[0]) || ''
}
