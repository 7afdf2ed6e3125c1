import { groupBy } from '@/common/grouping'
import type { ParseNode, PatientMedicalRecord } from '../api'
import {
  cascadeOf,
  child,
  childrenOf,
  chosenOption,
  fieldText,
  hasChildren,
  listOf,
  measureOf,
  readTree,
  textOf,
} from '../tree'

const GENE_NAME = '基因名称'
const SITE = '位点名称'
const SUBTYPE = '亚型'
const MUTATION_TYPE = '突变类型'

const POSITIVE = '阳性'
const NEGATIVE = '阴性'
/**
 * The words that mean "negative" or "positive". A result must consist of such words only: "可疑突变" and "V600E突变，余野生型" say
 * more, and are shown as written.
 */
const WORDINGS = [
  [
    NEGATIVE,
    /^((未|无|没有)(检出|检测到|检测出|发现|见)?(基因)?(突变|变异|融合|扩增|重排)|未(检出|检测到|检测出|发现|见)|野生型?|阴性-?|wt|wildtype|negative)+$/i,
  ],
  [
    POSITIVE,
    /^(检出|检测到|检测出|发现|存在|有|杂合|纯合|基因|突变型?|变异|融合|扩增|重排|阳性|\+|mut|mutant|mutation|mutated|positive)+$/i,
  ],
] as const

/** A name and its value, as the details of a gene test list them. */
export interface Fact {
  name: string
  value: string
}

/** A row of the gene table. */
export interface Mutation {
  site: string
  subtype: string
  type: string
}

interface GeneBlock {
  name: string
  /** The result of the gene, such as "阳性". Empty if the record states none, as in the older layout. */
  result: string
  details: Fact[][]
}

export interface Gene extends GeneBlock {
  /** All that is recorded about the gene, in one group for each mutation. */
  details: Fact[][]
  /** The gene's rows in the table, at least one; dashes stand for "none". */
  mutations: Mutation[]
}

export interface Burden {
  name: 'TMB' | 'TNB'
  quantitative: string
  qualitative: string
}

const NO_MUTATION: Mutation = { site: '-', subtype: '', type: '-' }

const fact = (name: string | undefined, value: string): Fact => ({ name: name || '-', value: value || '-' })
const factOf = (node: ParseNode) => fact(node.title, textOf(node))

function siteFacts(site: ParseNode | undefined): Fact[] {
  const picked = childrenOf(site).find(textOf)
  if (!picked) return site && textOf(site) ? [factOf(site)] : []
  // In the tree, the subtype of a mutation stands below the picked site or beside it.
  const beside = childrenOf(site).find((node) => node !== picked && node.title === textOf(picked))
  const subtype = textOf(chosenOption(picked)) || textOf(beside)
  return [fact(site?.title, textOf(picked)), ...(subtype ? [fact(SUBTYPE, subtype)] : [])]
}

/**
 * The facts about one mutation. They are found by position: the site, then the mutation type with its further answers.
 */
function detailOf(group: ParseNode): Fact[] {
  const [site, type] = childrenOf(group)
  const typeNodes = type ? [type, ...childrenOf(chosenOption(type))] : []
  return [...siteFacts(site), ...typeNodes.map(factOf)]
}

const blockOf = (name: string, result: string, groups: Fact[][]): GeneBlock => ({
  name: name.trim() || '-',
  result,
  details: groups.filter((facts) => facts.some(({ value }) => value !== '-')),
})

function resultIn(answer: string) {
  const words = answer.normalize('NFKC').replace(/[\s(),、/]/g, '')
  return WORDINGS.find(([, wording]) => wording.test(words))?.[0] ?? answer.trim()
}

/**
 * The genes in a block of the present layout. Each "基因名称" starts a gene, and the field after it holds the gene's
 * result.
 */
function presentGenes(block: ParseNode): GeneBlock[] {
  const fields = childrenOf(block)
  const starts = fields.flatMap(({ title }, index) => (title === GENE_NAME ? index : []))
  // A gene that the template does not offer is typed in, two levels below the third field.
  const hasTypedName = !textOf(block) && !starts.includes(2)
  const typedName = hasTypedName ? textOf(childrenOf(childrenOf(fields[2])[0])[0]) : ''
  return starts.map((start, turn) => {
    const own = fields.slice(start, starts[turn + 1])
    const result = resultIn(textOf(own[1]))
    const groups = result === NEGATIVE ? [] : own.flatMap(childrenOf).map(detailOf)
    return blockOf(typedName || textOf(own[0]), result, groups)
  })
}

/**
 * The gene in a block of the older layout: the block is the gene, and each child a mutation type that holds its site.
 */
function olderGenes(block: ParseNode): GeneBlock[] {
  const types = childrenOf(block).filter((node) => child(node, SITE))
  const groups = types.map((type) => {
    const subtype = textOf(chosenOption(child(type, SITE)))
    return [
      fact(SITE, fieldText(type, SITE)),
      ...(subtype ? [fact(SUBTYPE, subtype)] : []),
      fact(MUTATION_TYPE, textOf(type)),
    ]
  })
  const name = textOf(block) || types.map((type) => fieldText(type, SITE)).find(Boolean)
  return name || types.some(textOf) ? [blockOf(name ?? '', '', groups)] : []
}

const genesOf = (block: ParseNode) => (child(block, GENE_NAME) ? presentGenes(block) : olderGenes(block))

function burdensOf(root: ParseNode): Burden[] {
  return (['TMB', 'TNB'] as const).flatMap((name) =>
    childrenOf(root)
      .filter(({ title }) => title === `${name}结果`)
      .map((node) => [measureOf(child(node, '定量结果')), fieldText(node, '定性结果')])
      .filter((results) => results.some(Boolean))
      .map(([amount, level]) => ({ name, quantitative: amount || '-', qualitative: level || '-' })),
  )
}

function mutationsIn(details: Fact[][]): Mutation[] {
  const mutations = details.flatMap((facts) => {
    const [site, subtype, type] = [SITE, SUBTYPE, MUTATION_TYPE].map(
      (wanted) => facts.findLast(({ name }) => name === wanted)?.value,
    )
    return site || type ? { site: site ?? '-', subtype: subtype ?? '-', type: type ?? '-' } : []
  })
  return mutations.length ? mutations : [NO_MUTATION]
}

/**
 * Joins the blocks about one gene. The gene is positive if any block says so, and negative only if no block says
 * anything else.
 */
function geneOf(blocks: [GeneBlock, ...GeneBlock[]]): Gene {
  const { name, result } =
    blocks.find((block) => block.result === POSITIVE) ??
    blocks.find((block) => block.result !== NEGATIVE && (block.result || block.details.length)) ??
    blocks.find((block) => block.result) ??
    blocks[0]
  const details = blocks.flatMap((block) => block.details)
  return { name, result, details, mutations: mutationsIn(details) }
}

export type GeneTest = ReturnType<typeof readGeneTest>

/** Reads a gene test from its record, whose tree may have the present or the older layout. */
export function readGeneTest(record: PatientMedicalRecord) {
  const roots = readTree(record)
  const report = roots.find(({ title }) => title === '基因检测')
  const genes = roots.flatMap((root) => childrenOf(child(root, '基因'))).flatMap(genesOf)
  return {
    record,
    isReadable: roots.some(hasChildren),
    source: cascadeOf(child(report, '信息来源')).join('-'),
    method: listOf(child(report, '检测方法')).join('，'),
    sampleType: cascadeOf(child(report, '样本类型')).join('-'),
    genes: groupBy(genes, (gene) => gene.name).map(({ items }) => geneOf(items)),
    burdens: roots.flatMap(burdensOf),
  }
}

export const geneLabel = ({ name, result }: Gene) => (result && name !== '-' ? `${name}(${result})` : name)

/** A gene in the case file's narrower table: its mutations counted, each under its most exact site. */
export function countedGene(gene: Gene): { label: string; mutations: Mutation[] } {
  const mutations = gene.mutations
    .map((row) => (row.subtype && row.subtype !== '-' ? { ...row, site: row.subtype } : row))
    .filter(({ site, type }) => site !== '-' || type !== '-')
  // A negative gene, or one that is only suspected, gets no count: it would look mutated.
  if (!mutations.length) return { label: geneLabel(gene), mutations: [NO_MUTATION] }
  if (gene.result && gene.result !== POSITIVE) return { label: geneLabel(gene), mutations }
  return { label: gene.name === '-' ? '-' : `${gene.name}(${mutations.length})`, mutations }
}
