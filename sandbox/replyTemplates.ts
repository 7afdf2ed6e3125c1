/*
 * Serves the reply templates that doctors pick in chats: listing, adding, changing, deleting, and
 * importing them into Orvena. `isVisible` decides who sees a template and `checkRight` who may
 * write it. Lists go through `listed` and `view`, which turn stored rows into what the caller
 * sees. New rows come from `addTemplate`, also for the copies that `sync` makes for other teams.
 */
import type { ReplyTemplate, TemplateModel, TemplateQuery } from '@/features/answers/api'
import { afterMessage } from './chat/post'
import { addOrvenaTemplate } from './orvena'
import { pinnable } from './patientGroups'
import { NO_RIGHT, requireRight } from './rights'
import { sorted } from './rows'
import { timeText } from './seed/dates'
import { replyTemplatesIn, type StoredTemplate } from './seed/replyTemplates'
import { memberOf } from './seed/teams'
import { requireRow, matches, paged, refuse, serve, type Context } from './serve'
import { isFiledUnder, teachingTagsIn } from './teachingTags'
import { newId, removeRows } from './world'

// This and the listener below are registered when the module loads, so it must be imported for
// them to work.
pinnable.push(replyTemplatesIn)

afterMessage.push(({ msgType, content, teamId }, world) => {
  if (msgType !== 'Remind' && msgType !== 'Voice') return
  // Uses are recognised by equal content, so a text that was edited before sending counts for no
  // template. A team's template counts only in its own team, the others in any. If several match,
  // just the first is counted.
  const used = replyTemplatesIn(world).find(
    (template) =>
      template.content === content && (template.templateType !== 'Team' || template.teamId === teamId),
  )
  if (used) used.useCount = (used.useCount ?? 0) + 1
})

/**
 * `pinnedBy` lists all users who pinned the template, so it is replaced by a flag for the caller.
 * `categoryList` follows the order of the tags and drops ids whose tag no longer exists.
 */
const view = ({ world, user }: Context, { pinnedBy, ...template }: StoredTemplate): ReplyTemplate => ({
  ...template,
  isSticky: pinnedBy.includes(user.id),
  categoryList: teachingTagsIn(world).flatMap(({ id, name }) =>
    template.categoryIds?.includes(id) ? { id, name } : [],
  ),
})

/**
 * Members see their team's templates, everybody sees `Platform` ones, and any other template is
 * seen by its creator alone.
 */
function isVisible({ world, user }: Context, { templateType, teamId, createBy }: StoredTemplate) {
  if (templateType === 'Team') return !!memberOf(world, teamId, user.id)
  return templateType === 'Platform' || createBy === user.id
}

/**
 * Voice templates are searched by title, all others by content. Without a `templateFromType`, just
 * the `Normal` ones are listed.
 */
const listed = (context: Context, query: TemplateQuery) =>
  replyTemplatesIn(context.world).filter(
    (template) =>
      isVisible(context, template) &&
      template.templateType === query.templateType &&
      template.templateFromType === (query.templateFromType || 'Normal') &&
      (!query.teamId || template.teamId === query.teamId) &&
      (!query.contentType || template.contentType === query.contentType) &&
      matches(query.title, template.contentType === 'Voice' ? template.title : template.content) &&
      isFiledUnder(query, template),
  )

function checkRight(context: Context, { templateType, teamId, createBy }: TemplateModel) {
  if (templateType === 'Team') requireRight(context, teamId, 'UpdateTemplateReply')
  else if (createBy !== context.user.id) refuse(-403, NO_RIGHT)
}

/**
 * Copies the fields one by one, so an id, creator or use count in the model is not taken over.
 */
export function addTemplate({ world, user }: Context, model: TemplateModel, templateFromType = 'Normal') {
  const { templateType, teamId, contentType, title, content, extData, categoryIds } = model
  replyTemplatesIn(world).push({
    id: newId(world, 'reply-template'),
    createBy: user.id,
    createTime: timeText(),
    useCount: 0,
    pinnedBy: [],
    templateType,
    teamId,
    contentType,
    title,
    content,
    extData,
    categoryIds,
    templateFromType,
  })
}

/** Copies a template to the other teams that the doctor has chosen. Tags belong to a team, so the copies get none. */
function sync(context: Context, model: TemplateModel) {
  for (const teamId of (model.enableSyncOtherTeam && model.syncOtherTeamIds) || []) {
    addTemplate(context, { ...model, templateType: 'Team', teamId, categoryIds: [] })
  }
  return {}
}

export const replyTemplates = serve({
  '/reply-template/list': (body, context) => {
    // The view is made before sorting, as `isSticky` exists only there.
    const rows = listed(context, body.query ?? {}).map((template) => view(context, template))
    return paged(
      body,
      sorted(rows, body.sort, {
        useCount: (row) => row.useCount,
        // Counts as 1 or 0, so `DESC` puts pinned rows first. The order of fields in `body.sort`
        // sets the priority: with `isSticky` before `useCount`, a pinned row with 0 uses precedes
        // an unpinned one with 9.
        isSticky: (row) => row.isSticky,
        createTime: (row) => row.createTime,
      }),
    )
  },

  '/reply-template/get': ({ id }, context) => ({
    data: view(context, requireRow(replyTemplatesIn(context.world), id)),
  }),

  '/reply-template/add': ({ model }, context) => {
    checkRight(context, { ...model, createBy: context.user.id })
    addTemplate(context, model)
    return sync(context, model)
  },

  '/reply-template/update': ({ model }, context) => {
    const template = requireRow(replyTemplatesIn(context.world), model.id)
    // Checks the stored template, so the model can't change whose right is needed.
    checkRight(context, template)
    const { title, content, extData, categoryIds } = model
    // Only these four fields can change, and one that is missing from the model is cleared.
    Object.assign(template, { title, content, extData, categoryIds })
    return sync(context, model)
  },

  '/reply-template/delete': ({ idsList }, context) => {
    const templates = replyTemplatesIn(context.world)
    // All ids are checked before any row is removed, so one refusal keeps them all.
    for (const id of idsList) checkRight(context, requireRow(templates, id))
    removeRows(templates, ({ id }) => idsList.includes(id))
    return {}
  },

  '/orvenaReplyTemplate/import-replyTemplate': (body, context) => {
    const { allReplyTemplateId, useType: templateType, categoryIds, keywords: title, replyTemplateIds } = body
    // `replyTemplateIds` has two meanings. With `allReplyTemplateId` it names the exceptions: 10
    // listed templates and 2 ids import 8. Otherwise it names the templates to import.
    const chosen = allReplyTemplateId
      ? listed(context, { templateType, categoryIds, title }).filter(
          ({ id }) => !replyTemplateIds.includes(id),
        )
      : replyTemplateIds.map((id) => requireRow(replyTemplatesIn(context.world), id))
    for (const template of chosen) addOrvenaTemplate(context, template)
    return {}
  },
})
