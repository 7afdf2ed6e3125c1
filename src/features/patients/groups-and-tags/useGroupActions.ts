import { ref, shallowRef } from 'vue'
import { useMergeIntoExisting } from '@/composables/useMergeIntoExisting'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import type { ModalOptions } from '@/runtime/dialog'
import { listGroups } from './addGroup'
import type { PatientGroup } from './api'
import type { Groups } from './useGroups'

/** The actions of a page that manages a team's groups or tags: naming them in a `NameDialog`, deleting and pinning. */
export function useGroupActions(groups: Groups, texts: { added: string; deleting: ModalOptions }) {
  const screen = useScreen()
  const naming = ref(false)
  /** The group or tag that is being renamed; undefined while a new one is being named. */
  const edited = shallowRef<PatientGroup>()
  const unite = useMergeIntoExisting<PatientGroup>({ names: { name: '名称' } })

  async function rename(row: PatientGroup, name: string) {
    async function read() {
      const rows = await listGroups({ type: groups.type, teamId: groups.team.id })
      return rows && (rows.find(({ id }) => id === row.id) ?? row)
    }
    const united = await unite({ ...row, name }, read, row)
    return !!united && groups.rename(row, united.name)
  }

  return {
    naming,
    edited,
    askName(row?: PatientGroup) {
      edited.value = row
      naming.value = true
    },
    saveName: (name: string) => (edited.value ? rename(edited.value, name) : groups.add(name, texts.added)),
    remove: useSubmit(
      async (row: PatientGroup) => (await screen.ask(texts.deleting)) && groups.remove(row),
      ({ id }) => id,
    ),
    togglePin: useSubmit(groups.togglePin, ({ id }) => id),
  }
}
