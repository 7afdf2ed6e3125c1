/** The chemotherapy regimens, each with its drugs. `formatScheme` names them in this order. */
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

/** The names of the chemotherapy regimens whose drugs are all among `drugs`. */
export function formatScheme(drugs?: readonly string[] | null): string[] {
  return Object.entries(REGIMENS)
    .filter(([, needed]) => needed.every((drug) => drugs?.includes(drug)))
    .map(([name]) => name)
}

/** "男", "女" or "未知", for a patient's sex. */
export function getSex(code?: string | null): string {
  if (code === 'Man') return '男'
  return code === 'Woman' ? '女' : '未知'
}

/** A disease as lists show it: "肺小结节待查" loses its "待查". */
export function showDiseases(disease?: string | null, fallback?: string | null): string {
  if (!disease) return fallback ?? ''
  return disease.includes('肺小结节待查') ? disease.replace('待查', '') : disease
}

/** The unit of an answer in a medical record's form: the chosen one, or the only one on offer. */
export function getUnit(node?: { unitValue?: string | null; units?: readonly string[] | null }): string {
  return node?.unitValue || (node?.units?.length === 1 && node.units[0]) || ''
}
