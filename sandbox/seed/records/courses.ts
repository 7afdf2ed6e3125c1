import { PATIENT } from '../patients'
import {
  ablation,
  cycles,
  diagnosis,
  drugCourse,
  gene,
  geneTest,
  olderGene,
  radiotherapy,
  surgery,
} from './clinical'
import { imaging, immunology, labSeries, labSheet, lungFunction, pathology } from './labs'
import { dayField, field, heading } from './nodes'
import { draft, type Draft } from './record'

// The medical records of the patients whom `PATIENT` names. Every day is given in days ago.

/** The ids of medical records that journeys and other seeds name. */
export const RECORD = {
  lungDiagnosis: 'record-lung-diagnosis',
  /** The latest blood count of `PATIENT.lung`; its white cells are low. */
  lungBlood: 'record-lung-blood',
  lungScan: 'record-lung-scan',
  lungGenes: 'record-lung-genes',
  /** A gene test in the older tree layout. */
  bowelGenes: 'record-bowel-genes',
} as const

const NOT_FOR_MEETINGS = { isExportForMeeting: false }

const chestScan = (days: number, size: number, conclusion: string) =>
  imaging('CT', days, {
    parts: ['胸部', '上腹部'],
    findings: `右肺上叶见不规则软组织影，最大径约${size}mm，边缘见毛刺；右侧胸膜增厚。`,
    conclusion,
    lesion: ['右肺上叶', size],
  })

const liverScan = (days: number, size: number, conclusion: string) =>
  imaging('CT', days, {
    parts: ['上腹部', '盆腔'],
    findings: `肝内见多发低密度灶，较大者位于S6段，最大径约${size}mm，增强后环形强化。`,
    conclusion,
    lesion: ['肝S6段', size],
  })

// prettier-ignore
const lung = () => [
  diagnosis(414, [['肺腺癌', '首次诊断', 'T2aN2M1a'], ['胸膜继发恶性肿瘤', '转移诊断']], {
    id: RECORD.lungDiagnosis,
    medicalDescription: '咳嗽、右侧胸痛一月余。',
  }),
  diagnosis(40, [['药物性皮疹', '并发症']], { createType: 'OCR', ...NOT_FOR_MEETINGS }),
  chestScan(420, 38, '右肺上叶占位，伴纵隔淋巴结肿大及胸膜转移可能。'),
  chestScan(310, 22, '右肺上叶病灶较前明显缩小。'),
  chestScan(130, 17, '右肺上叶病灶较前缩小，周围少许放疗后改变。'),
  { ...chestScan(35, 16, '右肺上叶病灶与前相仿，未见新发病灶。'), id: RECORD.lungScan },
  imaging('MRI', 418, { parts: ['头颅'], findings: '脑实质未见异常强化灶。', conclusion: '未见脑转移征象。' }),
  pathology(414, '胸膜组织内见异型腺体浸润，TTF-1(+)，Napsin A(+)。', '（右侧胸膜）转移性肺腺癌，中分化。'),
  ...labSeries('血常规', {
    402: [6.8, 4.3, 132, 246], 380: [3.9, 2.0, 124, 168], 359: [3.1, 1.4, 116, 121],
    338: [2.8, 1.2, 108, 104], 310: [4.2, 2.3, 112, 156], 250: [5.1, 3.0, 121, 188],
    190: [[5600, '/mm³'], [3400, '/mm³'], [12.6, 'g/dL'], [201000, '/mm³']],
    130: [4.9, 2.8, 125, 176], 95: [4.6, 2.7, 127, 182], 65: [4.4, 2.5, 123, 171], 35: [4.1, 2.2, 122, 165],
  }),
  { ...labSheet('血常规', 3, [3.2, 1.9, 119, 158]), id: RECORD.lungBlood },
  ...labSeries('血生化', {
    402: [18, 21, 9.6, 58], 338: [56, 44, 12.1, 66], 190: [24, 26, [0.6, 'mg/dL'], [0.7, 'mg/dL']], 35: [22, 25, 10.4, 63],
  }),
  ...labSeries('肿瘤标志物', { 402: [48.6, 7.9], 310: [15.2, 3.8], 190: [6.4, 2.6], 130: [4.3, 2.2], 35: [4.1, 2.4] }),
  lungFunction(417, ['1.86', '2.41', '1.92'], '轻度限制性通气功能障碍'),
  lungFunction(130, ['2.05', '2.68', '2.14'], '通气功能大致正常'),
  immunology(402, [['CD4+T细胞', '38.2', '%'], ['CD8+T细胞', '24.6', '%'], ['乙肝表面抗原', '<0.05', 'IU/mL']]),
  geneTest(405, {
    sample: ['组织', '胸膜活检'],
    genes: [gene('EGFR', ['19外显子', '19del', '缺失突变'], ['20外显子', 'T790M', '错义突变']), gene('ALK'), gene('TP53', ['7外显子', 'R248Q', '错义突变'])],
    tmb: ['4.8', 'TMB-L'],
    tnb: ['1.2', 'TNB-L'],
  }, { id: RECORD.lungGenes }),
  geneTest(128, { sample: ['血液'], genes: [gene('EGFR'), gene('MET')] }),
  surgery(416, '胸腔镜胸膜活检术', '诊断性'),
  ...cycles('化疗', 395, 4, [['培美曲塞', 800], ['卡铂', 500]]),
  drugCourse('靶向', [395], [['奥希替尼', 80]], { createType: 'OCR' }),
  radiotherapy([240, 200], [['右肺上叶', 60], ['纵隔', 50]]),
]

// prettier-ignore
const bowel = () => [
  diagnosis(314, [['乙状结肠腺癌', '首次诊断', 'T3N2aM1a'], ['肝继发恶性肿瘤', '转移诊断']]),
  liverScan(316, 32, '乙状结肠癌伴肝多发转移。'),
  liverScan(200, 19, '肝转移灶较前缩小。'),
  liverScan(12, 36, '肝转移灶较前增大、增多，考虑进展。'),
  pathology(298, '溃疡型肿物侵及浆膜下层，肠周淋巴结5/18见癌转移。', '（乙状结肠）中分化腺癌。'),
  pathology(9, '肝穿刺组织内见腺癌浸润，CDX2(+)，CK20(+)。', '（肝）转移性腺癌，符合结肠来源。'),
  ...labSeries('血常规', { 280: [7.1, 4.6, 118, 265], 200: [3.3, 1.6, 110, 96], 90: [4.5, 2.6, 114, 132], 12: [5.2, 3.3, 106, 141] }, 'Man'),
  ...labSeries('血生化', { 280: [31, 29, 13.2, 78], 12: [68, 74, 24.8, 82] }, 'Man'),
  ...labSeries('肿瘤标志物', { 280: [86.3, null, 212], 200: [21.5, null, 64], 90: [28.9, null, 81], 12: [112.4, null, 356] }),
  geneTest(290, { sample: ['组织', '手术标本'], genes: [olderGene('KRAS', ['2外显子', 'G12D', '错义突变'])] }, { id: RECORD.bowelGenes }),
  surgery(302, '腹腔镜乙状结肠切除术', '姑息性'),
  ...cycles('化疗', 270, 6, [['奥沙利铂', 220], ['卡培他滨', 1500]], 14),
  drugCourse('抗血管治疗', [270, 18], [['贝伐珠单抗', 500]]),
  drugCourse('化疗', [140, 14], [['卡培他滨', 1500]], NOT_FOR_MEETINGS),
  ablation(150, '肝S6段'),
]

// prettier-ignore
const stomach = () => [
  diagnosis(164, [['胃腺癌', '首次诊断', 'T4aN2M1']]),
  imaging('PET-CT', 166, { parts: ['全身'], findings: '胃窦壁增厚，代谢增高；腹膜后多发淋巴结代谢增高。', conclusion: '胃窦癌伴腹膜后淋巴结转移。' }),
  pathology(164, '胃窦黏膜内见低分化癌浸润，HER2(0)，PD-L1 CPS 8。', '（胃窦）低分化腺癌。'),
  ...labSeries('血常规', { 148: [6.2, 3.9, 104, 288], 85: [3.4, 1.7, 98, 112], 6: [4.3, 2.4, 109, 138] }, 'Man'),
  ...labSeries('肿瘤标志物', { 148: [1.8, null, 30], 85: [1.2, null, 35], 6: ['<0.1', null, '>1000'] }),
  ...labSeries('甲状腺功能', { 148: [2.1, 4.6, 16.2], 85: [3.9, 4.1, 13.8], 6: [8.7, 3.3, 10.9] }),
  ...cycles('化疗', 145, 6, [['奥沙利铂', 200], ['替吉奥', 60]], 14),
  drugCourse('免疫', [145], [['信迪利单抗', 200]]),
]

// prettier-ignore
const breast = () => [
  diagnosis(234, [['左乳浸润性导管癌', '首次诊断', 'T2N1M0']]),
  pathology(222, '肿物最大径2.8cm，腋窝淋巴结2/16见癌转移；ER(+)，PR(+)，HER2(3+)。', '（左乳）浸润性导管癌，II级。'),
  ...labSeries('血常规', { 202: [5.9, 3.5, 128, 231], 170: [1.6, 0.4, 104, 68], 140: [2.6, 1.1, 109, 118], 20: [5.0, 2.9, 124, 204] }),
  geneTest(218, { sample: ['组织', '手术标本'], genes: [gene('HER2', ['17q12', '', '扩增']), gene('BRCA1')] }),
  surgery(226, '左乳癌改良根治术', '根治性'),
  ...cycles('化疗', 200, 6, [['多西他赛', 120], ['卡铂', 600]]),
  drugCourse('靶向', [200], [['曲妥珠单抗', 360]]),
  drugCourse('内分泌治疗', [70], [['他莫昔芬', 20]]),
]

// prettier-ignore
const dead = () => [
  diagnosis(434, [['小细胞肺癌', '首次诊断', 'T2aN2M0']]),
  ...labSeries('肿瘤标志物', { 420: [null, null, null, 64.2], 300: [null, null, null, 14.8], 120: [null, null, null, 118.5] }),
  ...cycles('化疗', 415, 4, [['足叶乙苷', 160], ['顺铂', 40]], 3),
  radiotherapy([390, 350], [['左肺门及纵隔', 60]]),
]

const UNREAD = {
  Diagnose: '诊断',
  Inspect: 'CT',
  BioMarker: '基因检测',
  Treatment: '化疗',
  DeathCertificate: '死亡记录',
}

/** The records of an incomplete file, some with a tree that is empty, cut off or without answers. */
const unfinished = () => [
  diagnosis(17, [['肺腺癌', '首次诊断', 'T2bN3M1c']]),
  { ...labSheet('血常规', 5, [7.4, 4.9, 126, 301]), loading: true },
  geneTest(9, { sample: ['组织', '穿刺活检'], genes: [gene('ALK', ['EML4-ALK', 'V1', '融合'])] }),
  drugCourse('靶向', [6], [['阿来替尼', 600]]),
  labSheet('肿瘤标志物', 5, ['>1000', 2.9, '<0.1']),
  immunology(5, [['乙肝表面抗原', '阴性', '']]),
  draft('Treatment', 8, heading('介入治疗', field('名称', '支气管动脉灌注化疗'), dayField('日期', 8))),
  draft('Treatment', 7, heading('化疗', field('方案名称', 'PC方案'), dayField('开始日期', 7))),
  ...Object.entries(UNREAD).flatMap(([kind, title]) => {
    const bare = (days: number) => draft(kind as Draft['patientMedicalType'], days, heading(title))
    return [
      bare(4),
      { ...bare(3), parseResult: '', loading: true },
      { ...bare(2), parseResult: '[{"title":' },
    ]
  }),
]

export const LEAD_COURSES: Partial<Record<string, () => Draft[]>> = {
  [PATIENT.lung]: lung,
  [PATIENT.bowel]: bowel,
  [PATIENT.stomach]: stomach,
  [PATIENT.breast]: breast,
  [PATIENT.dead]: dead,
  [PATIENT.longName]: unfinished,
}
