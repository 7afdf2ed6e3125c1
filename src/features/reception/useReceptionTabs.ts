import { computed, nextTick, ref } from 'vue'
import { parseJson } from '@/common/json'
import { useLeaveGuard } from '@/composables/useLeaveGuard'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useToastAndLeave } from '@/composables/useToastAndLeave'
import { certificationEntry } from '@/features/doctors/certification/certificationEntry'
import { linkTo } from '@/urls/links'
import type { Query } from '@/urls/useQuery'
import { isAmountChanged } from './forms'
import { TAB_INDEX, type useReceptionForms } from './useReceptionForms'

type Tab = (typeof TAB_INDEX)[keyof typeof TAB_INDEX]

const laterTab = (index: unknown) => [TAB_INDEX.mdt, TAB_INDEX.followup].find((tab) => tab === Number(index))

/** The tab to show first. The signing service returns the tab in `state`. */
const firstTab = ({ current, state }: Query<'pages/user/onlineReceive'>): Tab =>
  laterTab(parseJson<{ current?: number }>(state)?.current) ?? laterTab(current) ?? TAB_INDEX.room

/**
 * The state of the tabs in the reception settings: which one shows, and the four ways to save: plainly, to switch tabs,
 * to leave, and to get filed.
 */
export function useReceptionTabs(
  query: Query<'pages/user/onlineReceive'>,
  forms: ReturnType<typeof useReceptionForms>,
) {
  const screen = useScreen()
  const { user, room, mdt, followup } = forms
  const tabs = [room, mdt, followup] as const
  const current = ref(firstTab(query))
  const shown = computed(() => tabs[current.value])
  const finish = useToastAndLeave()

  const roomChanged = () => !!room.form.id && room.isEdited
  const mdtChanged = () => mdt.isLoaded && mdt.form.some(isAmountChanged)
  const isEdited = () => room.isEdited || mdtChanged() || followup.isEdited

  function show(tab: Tab) {
    current.value = tab
    if (tab === TAB_INDEX.mdt) void mdt.reload()
  }

  async function offerBankAccount() {
    if (user.data && user.data.userReception?.bankName) return screen.tellDone('保存成功')
    if (await screen.ask({ title: '个人问诊设置完毕，是否去设置银行卡信息？', confirmText: '前往' }))
      // If a tab still has unsaved edits, this page stays open under the next one.
      await (isEdited() ? screen.open : screen.replace)(linkTo('pages/user/bankCard', { showBtn: true }))
  }

  /** Saves a tab. The tab is shown first, since the doctor can see and correct a text that is too long only there. */
  async function saveTab(tab: Tab) {
    current.value = tab
    await nextTick()
    return tabs[tab].save()
  }

  async function saveAndStay(next?: Tab) {
    const tab = current.value
    if (!(await saveTab(tab))) return
    if (next !== undefined) show(next)
    if (tab === TAB_INDEX.room) void offerBankAccount()
    else screen.tellDone('保存成功')
    if (tab === TAB_INDEX.followup) void followup.reload()
    void forms.reload()
  }

  async function saveAndLeave() {
    const holdsChange = [room.isEdited, mdtChanged(), followup.isEdited]
    // Also saves the current tab, unless the doctor has not edited it and it is incomplete: its gaps must not stop
    // anybody from leaving.
    holdsChange[current.value] ||= shown.value.isEdited || (shown.value.isLoaded && !shown.value.fault)
    const delay = current.value === TAB_INDEX.room ? 1200 : 800
    for (const tab of Object.values(TAB_INDEX)) {
      if (holdsChange[tab] && !(await saveTab(tab))) return
    }
    // Stays on the page if the doctor has typed something since.
    await finish('保存成功', { delay, leave: () => isEdited() || screen.leave() })
  }

  async function saveAndFile() {
    const tab = current.value
    // An incomplete tab is not saved: filing does not need a price.
    if (shown.value.isLoaded && !shown.value.fault) {
      if (!(await saveTab(tab))) return
      if (tab !== TAB_INDEX.room) screen.tellDone('保存成功')
      if (tab === TAB_INDEX.followup) void followup.reload()
    }
    await screen.open(certificationEntry(user.data ? user.data.physician : undefined, 'Settings'))
  }

  /** All four ways to save share this lock, so that no two saves overlap. */
  const saving = useSubmit((save: () => Promise<void> = saveAndLeave) => save())

  async function tabChange(index: number) {
    const next = laterTab(index) ?? TAB_INDEX.room
    const holdsChange = {
      [TAB_INDEX.room]: roomChanged(),
      [TAB_INDEX.mdt]: mdtChanged(),
      [TAB_INDEX.followup]: false,
    }
    if (next === current.value || !holdsChange[current.value]) return show(next)

    const choice = await screen.choose({ labels: ['保存并切换', '暂不保存'] })
    if (choice === 0) await saving(() => saveAndStay(next))
    if (choice !== 1) return
    show(next)
    await forms.reload()
  }

  useLeaveGuard(isEdited, { save: saving })

  return {
    current,
    shown,
    tabChange,
    busy: computed(() => saving.busy),
    save: () => saving(saveAndStay),
    saveForFiling: () => saving(saveAndFile),
  }
}
