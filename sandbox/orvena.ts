import type { OrvenaReplyTemplate } from '@/features/orvena/api'
import { templateSavers } from './chat/messages'
import { afterMessage, postMessage } from './chat/post'
import { orvenaTemplatesIn, type OrvenaTemplate } from './seed/orvena'
import { leadOf, teamsIn } from './seed/teams'
import { requireRow, matches, paged, refuse, serve, type Context } from './serve'
import { newId, table } from './world'

type Wording = Pick<OrvenaReplyTemplate, 'title' | 'content' | 'contentType' | 'extData'>

const wordingOf = ({ title = '', content, contentType, extData }: Wording) => ({
  title,
  content,
  contentType,
  extData,
})

const ownTemplates = ({ world, user }: Context) =>
  orvenaTemplatesIn(world).filter(({ createBy }) => createBy === user.id)

const teamsOnOffer = ({ world, user }: Context) =>
  teamsIn(world).filter(
    ({ id, teamType }) => teamType === 'PatientManager' && leadOf(world, id)?.userId === user.id,
  )

const view = ({ uses, ...template }: OrvenaTemplate) => ({
  ...template,
  userCunt: uses.reduce((sum, { count }) => sum + count, 0),
})

export function addOrvenaTemplate({ world, user }: Context, wording: Wording) {
  orvenaTemplatesIn(world).unshift({
    id: newId(world, 'orvena'),
    createBy: user.id,
    templateType: 'Personal',
    templateFromType: 'Normal',
    ...wordingOf(wording),
    isValid: 'Pending',
    uses: [],
  })
}

/** The doctor's teams, each with whether it uses the reply template and how often it did. */
function teamRows(context: Context, templateId?: string) {
  const { isValid, uses } = requireRow(ownTemplates(context), templateId)
  return teamsOnOffer(context).map(({ id: teamId, teamName }) => {
    const use = uses.find((each) => each.teamId === teamId)
    return {
      id: `${templateId}-in-${teamId}`,
      teamId,
      teamName,
      selected: use?.selected,
      userCunt: use?.count,
      isValid: use && (use.selected ? isValid : 'Disable'),
    }
  })
}

const LEAST_LIKENESS = 0.6

function pairsOf(text = '') {
  const letters = [...text.replace(/[\s\p{P}]/gu, '')]
  return new Set(letters.slice(1).map((letter, index) => letters[index] + letter))
}

/** How alike two texts are, from 0 to 1: the share of neighbouring characters that they have in common. */
function likeness(one?: string, other?: string) {
  const [ones, others] = [pairsOf(one), pairsOf(other)]
  return (2 * [...ones].filter((pair) => others.has(pair)).length) / (ones.size + others.size || 1)
}

/**
 * The template behind each suggested reply, as one team uses it, by the suggestion's id. A sent suggestion counts as a
 * use.
 */
const suggestedIn = table(() => new Map<string, OrvenaTemplate['uses'][number]>())

afterMessage.push(({ senderRole, msgType, content, teamId = '', patientId }, world) => {
  if (senderRole !== 'User' || msgType !== 'Text') return
  const [best] = orvenaTemplatesIn(world)
    .flatMap((template) => {
      const use = template.uses.find((each) => each.teamId === teamId && each.selected)
      return use && template.isValid === 'Enable'
        ? { template, use, score: likeness(template.title, content) }
        : []
    })
    .sort((a, b) => b.score - a.score)
  if (!best || best.score < LEAST_LIKENESS) return

  const { template, use, score } = best
  const suggestion = postMessage(
    world,
    { teamId, patientId },
    {
      from: 'system',
      msgType: 'AutoReply',
      content: template.content,
      msgExtData: {
        ...template.extData,
        contentType: template.contentType === 'Voice' ? 'Voice' : 'Text',
        cosine: `${Math.round(score * 100)}%`,
        patientMsg: content,
        title: template.title,
        tepmlateId: template.id,
      },
    },
  )
  suggestedIn(world).set(suggestion.id, use)
})

afterMessage.push(({ msgExtData }, world) => {
  for (const id of msgExtData?.autoMsgList ?? []) {
    const use = suggestedIn(world).get(id)
    if (use) use.count += 1
  }
})

templateSavers.push((model, context) => {
  const templates = ownTemplates(context)
  const others = templates.filter(({ id }) => id !== model.id)
  if (others.some(({ title, content }) => title === model.title && content === model.content)) {
    refuse(-409, '请勿添加重复的模板')
  }
  const { contentType, pictureUrl, voiceLength, text } = model.extData ?? {}
  const wording = wordingOf({ ...model, contentType, extData: { pictureUrl, voiceLength, text } })
  const template = templates.find(({ id }) => id === model.id)
  if (template) Object.assign(template, wording)
  else addOrvenaTemplate(context, wording)
})

export const orvena = serve({
  '/orvenaReplyTemplate/list': (body, context) => {
    const { keywords, isValid } = body.query ?? {}
    const rows = ownTemplates(context).filter(
      (row) =>
        (!isValid || row.isValid === isValid) &&
        matches(keywords, row.title, row.contentType === 'Voice' ? row.extData?.text : row.content),
    )
    return paged(body, rows.map(view))
  },

  '/orvenaReplyTemplate/get': ({ id }, context) => ({ data: view(requireRow(ownTemplates(context), id)) }),

  '/orvenaReplyTemplate/add': ({ model }, context) => {
    addOrvenaTemplate(context, model)
    return {}
  },

  '/orvenaReplyTemplate/update': ({ model }, context) => {
    const template = requireRow(ownTemplates(context), model.id)
    Object.assign(template, wordingOf(model), { isValid: model.isValid ?? template.isValid })
    return {}
  },

  '/orvenaReplyTemplate/update-valid': ({ model }, context) => {
    requireRow(ownTemplates(context), model.id).isValid = model.isValid
    return {}
  },

  '/orvenaReplyTemplateTeam/list': (body, context) =>
    paged(
      body,
      teamRows(context, body.query?.templateId).filter((row) => row.isValid),
    ),

  '/orvenaReplyTemplateTeam/select-list': (body, context) =>
    paged(body, teamRows(context, body.query?.templateId)),

  '/orvenaReplyTemplateTeam/add': ({ model: { templateId, isValid, allTeam, teamIdList } }, context) => {
    const template = requireRow(ownTemplates(context), templateId)
    if (!template.title) refuse(-400, '请设置问题描述')
    for (const { id: teamId } of teamsOnOffer(context)) {
      const selected = teamIdList.includes(teamId) !== allTeam
      const use = template.uses.find((each) => each.teamId === teamId)
      if (use) use.selected = selected
      else if (selected) template.uses.push({ teamId, selected, count: 0 })
    }
    if (isValid === 'Enable' || isValid === 'Disable') template.isValid = isValid
    return {}
  },
})
