import { computed, reactive } from 'vue'
import { idsOf } from '@/common/lists'
import { write } from '@/common/server/write'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import type { PageTeam } from '@/composables/useTeam'
import { requestPinToggle } from '@/features/patients/groups-and-tags/pin'
import { requireTeam } from '@/features/teams/requireTeam'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import type { ReplyTemplate } from '../api'
import type { TemplateList } from './useTemplateList'

const PIN_TYPES = {
  Team: 'TeamReplyTemplate',
  Personal: 'PersonReplyTemplate',
  Platform: 'PlatformReplyTemplate',
} as const

/** Adding, editing, pinning and deleting the templates of the list. */
export function useTemplateActions(templates: TemplateList, team: PageTeam, addType?: string) {
  const screen = useScreen()
  const isTeams = () => templates.templateType === 'Team'

  const mayChange = async () => (await requireTeam(team, screen)) && team.require('UpdateTemplateReply')

  const openEditor = useSubmit(async (query: { type: string; id?: string; addType?: string }) => {
    if (isTeams() && !(await mayChange())) return
    const { templateType } = templates
    await screen.open(linkTo('pages/reply-template/editTemplate', { ...query, templateType }))
  })

  const sticky = useSubmit(
    async (template: ReplyTemplate) => {
      const reply = await requestPinToggle(template, PIN_TYPES[templates.templateType], team.id)
      if (!reply.success) return
      screen.tellDone('操作成功')
      await templates.list.refresh()
    },
    ({ id }) => id,
  )

  const remove = useSubmit(async (rows: ReplyTemplate[]) => {
    const handleType = templates.templateType === 'Personal' ? 'Personal' : null
    if (!(await screen.ask({ title: '确定删除？' }))) return
    if (!(await write('/reply-template/delete', { idsList: idsOf(rows), handleType })).success) return
    screen.tellDone('模板已删除！')
    templates.selectAll(false)
    await templates.list.refresh()
  })

  async function removeChecked() {
    if (!(await mayChange())) return
    if (!templates.checked.length) msg('请先选择模板')
    else await remove(templates.checked)
  }

  return reactive({
    mayManage: computed(() => !isTeams() || !!team.may('UpdateTemplateReply')),
    add: () => openEditor({ type: 'add', addType }),
    edit: ({ id }: ReplyTemplate) => openEditor({ type: 'edit', id }),
    sticky,
    remove,
    removeChecked,
  })
}
