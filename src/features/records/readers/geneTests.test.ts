import { expect, test } from 'vitest'
import type { ParseNode } from '../api'
import { fields, node, record } from '../testTrees'
import { countedGene, geneLabel, readGeneTest, type Mutation } from './geneTests'

const POSITIVE = '突变型（阳性）'
const read = (...children: ParseNode[]) => readGeneTest(record('a', [node('基因检测', children)]))
const genesIn = (...blocks: ParseNode[]) => read(node('基因', blocks)).genes

const mutation = (site: string, subtype: string, type: string, ...asked: ParseNode[]) =>
  node('突变', [
    node('位点名称', [node('未选', ''), node('位点', site, [node(site, subtype)])]),
    node('突变类型', type, [node(type, asked)]),
  ])
const gene = (name: string, result: string, ...groups: ParseNode[]) => [
  node('基因名称', name, groups),
  node('结果', result),
]
const block = (...children: ParseNode[]) => node('块', '已选', children)

const exon19 = mutation('19外显子', '19del', '缺失', node('丰度', '12%'))
const exon20 = mutation('20外显子', '', '错义')
const beside = node('突变', [
  node('位点名称', [node('21外显子', '21外显子'), node('21外显子', 'L858R')]),
  node('突变类型', '错义'),
])
const older = node('基因名称', 'KRAS', [
  node('突变类型', '错义', [node('位点名称', '2外显子', fields({ '2外显子': 'G12D' }))]),
])
const cells = (mutations: Mutation[]) =>
  mutations.map(({ site, subtype, type }) => `${site},${subtype},${type}`)

test.each<[string, ParseNode[], string[][]]>([
  [
    'every mutation',
    [block(...gene('EGFR', POSITIVE, exon19, exon20))],
    [['EGFR(阳性)', '19外显子,19del,缺失', '20外显子,-,错义']],
  ],
  [
    'a subtype beside its site',
    [block(...gene('EGFR', POSITIVE, beside))],
    [['EGFR(阳性)', '21外显子,L858R,错义']],
  ],
  ['negative', [block(...gene('ALK', '野生型（阴性）', exon19))], [['ALK(阴性)', '-,,-']]],
  ['another answer', [block(...gene('ALK', '待复核', exon19))], [['ALK(待复核)', '19外显子,19del,缺失']]],
  ['no answer', [block(node('基因名称', 'ALK', [exon19]))], [['ALK', '19外显子,19del,缺失']]],
  ['nothing filled in', [block(...gene('ALK', '', mutation('', '', '')))], [['ALK', '-,,-']]],
  [
    'two in a block, one repeated',
    [
      node('块', [...gene('EGFR', POSITIVE, exon19), ...gene('ALK', '不详')]),
      block(...gene('EGFR', POSITIVE, exon20)),
    ],
    [
      ['EGFR(阳性)', '19外显子,19del,缺失', '20外显子,-,错义'],
      ['ALK(不详)', '-,,-'],
    ],
  ],
  [
    'positive after negative',
    [block(...gene('EGFR', '野生型（阴性）')), block(...gene('EGFR', POSITIVE, exon20))],
    [['EGFR(阳性)', '20外显子,-,错义']],
  ],
  [
    'no answer after negative',
    [
      block(...gene('EGFR', '阴性')),
      block(...gene('EGFR ', '', exon20)),
      block(...gene('ALK', '')),
      block(...gene('ALK', '阴性')),
    ],
    [
      ['EGFR', '20外显子,-,错义'],
      ['ALK(阴性)', '-,,-'],
    ],
  ],
  [
    'a typed name',
    [
      node('块', [
        ...gene('其他', POSITIVE, exon20),
        node('其他基因', [node('组', fields({ 名称: 'NRG1' }))]),
      ]),
    ],
    [['NRG1(阳性)', '20外显子,-,错义']],
  ],
  [
    'a site without a picked option',
    [block(...gene('MET', POSITIVE, node('突变', fields({ 位点名称: '14外显子', 突变类型: '' }))))],
    [['MET(阳性)', '14外显子,-,-']],
  ],
  ['the older layout', [older, node('基因名称')], [['KRAS', '2外显子,G12D,错义']]],
])('gene table: %s', (_, blocks, rows) => {
  expect(genesIn(...blocks).map((row) => [geneLabel(row), ...cells(row.mutations)])).toEqual(rows)
})

const WORDINGS = {
  阳性: '突变型（阳性） |突变型 (阳性)|阳性|突变|突变阳性|+|检出|检测到突变|有突变|融合阳性|MUT|杂合突变',
  阴性: '野生型（阴性） |野生型|阴性|未突变|未检出突变|未检出|未见突变|WT|Negative',
  '': '可疑突变|待复核|意义未明|未检测|-|V600E突变，余野生型',
}

test.each(Object.entries(WORDINGS))(
  'worded "%s": only a known negative hides the site',
  (result, wordings) => {
    for (const wording of wordings.split('|')) {
      const blocks = [block(...gene('BRAF', '野生型（阴性）')), block(...gene('BRAF', wording, exon20))]
      const sites = result === '阴性' ? '-,,-' : '20外显子,-,错义'
      expect(genesIn(...blocks).map((row) => [geneLabel(row), ...cells(row.mutations)])).toEqual([
        [`BRAF(${result || wording})`, sites],
      ])
    }
  },
)

test('the case file counts mutations of both layouts, and none for a negative gene', () => {
  const genes = genesIn(
    older,
    block(...gene('EGFR', POSITIVE, exon19, exon20)),
    block(...gene('ALK', '野生型（阴性）')),
    block(...gene('MET', '可疑突变', exon20)),
  )
  expect(
    genes.map(countedGene).map(({ label, mutations }) => [label, ...mutations.map((row) => row.site)]),
  ).toEqual([
    ['KRAS(1)', 'G12D'],
    ['EGFR(2)', '19del', '20外显子'],
    ['ALK(阴性)', '-'],
    ['MET(可疑突变)', '20外显子'],
  ])
})

test('the details add what the mutation type asks', () => {
  const [egfr] = genesIn(block(...gene('EGFR', POSITIVE, exon19)))
  expect(egfr?.details.flat().map(({ name, value }) => `${name}=${value}`)).toEqual([
    '位点名称=19外显子',
    '亚型=19del',
    '突变类型=缺失',
    '丰度=12%',
  ])
})

test.each([
  [12, ['个/Mb'], '', [{ name: 'TNB', quantitative: '12个/Mb', qualitative: '-' }]],
  [0, ['个/Mb', '个'], '低', [{ name: 'TNB', quantitative: '0', qualitative: '低' }]],
  ['', ['个/Mb'], '低', [{ name: 'TNB', quantitative: '-', qualitative: '低' }]],
  ['', ['个/Mb'], '', []],
])('burden %j in %j, %j', (amount, units, level, burdens) => {
  expect(
    read(node('TNB结果', [node('定量结果', amount, { units }), node('定性结果', level)])).burdens,
  ).toEqual(burdens)
})
