import { ref } from 'vue'
import { isRecord } from '@/common/json'
import { storage } from '@/common/storage'
import type { GenDataType, SheetChoice } from './api'
import { usableIds } from './caseSelection'
import { LAB_SHEETS, type inspectGroups } from './readers/inspections'

const newChoice = (idList: string[] = []): SheetChoice => ({ idList, genDataType: 'ChartAndData' })

function stored() {
  const choices = storage.get('modality')
  return isRecord(choices) ? choices : {}
}

/** How each lab sheet goes into the case-discussion file. The builder reads the result from storage. */
export function useSheetChoices() {
  const choices = ref(stored())

  function keep(all: Record<string, SheetChoice>) {
    choices.value = all
    storage.set('modality', all)
  }

  function change(sheet: string, changes: (choice: SheetChoice) => Partial<SheetChoice>) {
    const choice = stored()[sheet] ?? newChoice()
    keep({ ...stored(), [sheet]: { ...choice, ...changes(choice) } })
  }

  return {
    /** Starts with the choices that the builder has stored, or else with every usable record in the default form. */
    start(groups: ReturnType<typeof inspectGroups>) {
      const defaults = groups
        .filter(({ key }) => LAB_SHEETS.includes(key))
        .map(({ key, items }) => [key, newChoice(usableIds(items.map((entry) => entry.record)))])
      keep(Object.keys(stored()).length ? stored() : Object.fromEntries(defaults))
    },
    formOf: (sheet: string) => (choices.value[sheet] ?? newChoice()).genDataType,
    setForm: (sheet: string, genDataType: GenDataType) => change(sheet, () => ({ genDataType })),
    setChosen(sheet: string, id: string, chosen: boolean) {
      if (!LAB_SHEETS.includes(sheet)) return
      change(sheet, ({ idList }) => ({
        idList: [...idList.filter((other) => other !== id), ...(chosen ? [id] : [])],
      }))
    },
  }
}
