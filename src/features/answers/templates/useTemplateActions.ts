import { computed, reactive } from 'vue'
import { request } from '@/common/httpClient'
import { idsOf } from '@/common/lists'
import { checkTeamUserPermissonByCode, NO_PERMISSION } from '@/common/permissions'
import { getTeamId } from '@/common/signIn'
import { useLooseReply } from '@/composables/useLooseLoader'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { requestPinToggle } from '@/features/patients/catalogue/pin'
import { onPageReturn } from '@/runtime/page'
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
export function useTemplateActions(templates: TemplateList, addType?: string) {
  const screen = useScreen()
  const member = useLooseReply('/team/user/current-get', () => getTeamId() && { teamId: getTeamId() })
  onPageReturn(member.reload)
  const hasRight = computed(() => checkTeamUserPermissonByCode('UpdateTemplateReply', member.data))
  const mayManage = computed(() => hasRight.value || templates.templateType !== 'Team')

  function openEditor(query: { type: string; id?: string; addType?: string }) {
    if (!mayManage.value) return msg(NO_PERMISSION)
    void screen.open(
      linkTo('pages/reply-template/editTemplate', { ...query, templateType: templates.templateType }),
    )
  }

  const sticky = useSubmit(async (template: ReplyTemplate) => {
    const reply = await requestPinToggle(template, PIN_TYPES[templates.templateType])
    if (!reply.success) return
    msg('操作成功')
    await templates.list.reload()
  })

  const remove = useSubmit(async (rows: ReplyTemplate[]) => {
    const handleType = templates.templateType === 'Personal' ? 'Personal' : null
    if (!(await screen.ask({ title: '确定删除？' }))) return
    if (!(await request('/reply-template/delete', { idsList: idsOf(rows), handleType })).success) return
    msg('模板已删除！')
    templates.selectAll(false)
    await templates.list.reload()
  })

  function removeChecked() {
    if (!hasRight.value) msg(NO_PERMISSION)
    else if (!templates.checked.length) msg('请先选择模板')
    else void remove(templates.checked)
  }

  return reactive({
    mayManage,
    add: () => openEditor({ type: 'add', addType }),
    edit: ({ id }: ReplyTemplate) => openEditor({ type: 'edit', id }),
    sticky,
    remove,
    removeChecked,
  })
}
