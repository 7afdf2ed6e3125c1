import type { Category } from '@/common/categories'
import type { Drug } from '@/features/prescriptions/api'

const DRUG_ROWS: [name: string, strength: string, count: number, unit: string, route?: string][] = [
  ['甲磺酸奥希替尼片', '80mg', 30, '片'],
  ['盐酸多西环素片', '0.1g', 12, '片'],
  ['氯雷他定片', '10mg', 6, '片'],
  ['丁酸氢化可的松乳膏', '10g', 1, '支', '外用'],
  ['盐酸洛哌丁胺胶囊', '2mg', 12, '粒'],
  ['蒙脱石散', '3g', 10, '袋'],
  ['枸橼酸他莫昔芬片', '10mg', 60, '片'],
  ['来曲唑片', '2.5mg', 30, '片'],
  ['盐酸昂丹司琼片', '4mg', 12, '片'],
  ['卡培他滨片', '0.5g', 12, '片'],
  ['替吉奥胶囊', '20mg', 42, '粒'],
  ['地榆升白片', '0.1g', 40, '片'],
  ['奥美拉唑肠溶胶囊', '20mg', 14, '粒'],
  ['塞来昔布胶囊', '0.2g', 6, '粒'],
  ['碳酸钙D3片', '600mg', 60, '片'],
]

export const DRUGS = DRUG_ROWS.map(([name, strength, count, unit, route = '口服'], index): Drug => ({
  id: `drug-${index + 1}`,
  stateDrugNo: `国药准字H0000${1001 + index}`,
  type: 'Western',
  generalName: name,
  productName: name,
  specification: `${strength}×${count}${unit}`,
  minPackageQty: count,
  unit,
  packageUnit: '盒',
  drugDeliveryRoute: route,
  retailPrice: 1800 + index * 350,
}))

/** Narcotic and psychotropic drugs, which may not be prescribed online. */
export const FORBIDDEN_DRUGS = ['吗啡', '羟考酮', '芬太尼', '可待因', '地西泮']

export const FREQUENCIES: Category[] = [
  ['qd', '每日一次', '1'],
  ['bid', '每日两次', '2'],
  ['tid', '每日三次', '3'],
  ['qid', '每日四次', '4'],
  ['qn', '每晚一次', '1'],
  ['qod', '隔日一次', '0.5'],
  ['prn', '必要时', '0'],
].map(([code = '', name = '', value]) => ({ id: `frequency-${code}`, code, name, value }))

export const DELIVERY_ROUTES: Category[] = Object.entries({
  po: '口服',
  ext: '外用',
  sl: '舌下含服',
  ih: '皮下注射',
  inh: '吸入',
}).map(([code, name]) => ({ id: `route-${code}`, code, name }))

export const DIAGNOSES: Category[] = Object.entries({
  'C34.900': '肺恶性肿瘤',
  'C34.100': '肺上叶恶性肿瘤',
  'L27.000': '药物性皮疹',
  'R91.x00': '肺结节',
  'C16.900': '胃恶性肿瘤',
  'C18.900': '结肠恶性肿瘤',
  'C20.x00': '直肠恶性肿瘤',
  'C50.900': '乳腺恶性肿瘤',
  'C15.900': '食管恶性肿瘤',
  'C22.000': '肝细胞癌',
  'K52.100': '药物性腹泻',
  'R11.x00': '恶心和呕吐',
  'D70.x00': '粒细胞缺乏',
  'I10.x00': '原发性高血压',
  'Z08.900': '恶性肿瘤治疗后随诊',
}).map(([code, name]) => ({ id: `icd-${code}`, code, name }))

export const diagnosisId = (wanted: string) => DIAGNOSES.find(({ name }) => name === wanted)?.id ?? ''

export const REFUSAL_REASONS = [
  '诊断与用药不符',
  '用法用量不适宜',
  '存在配伍禁忌',
  '重复用药',
  '患者有相关过敏史',
  '其他',
]
