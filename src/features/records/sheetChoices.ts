import { ref } from 'vue'
import { isRecord } from '@/common/json'
import { storage } from '@/common/storage'
import type { GenDataType, LabSheetChoice } from './api'
import { selectableIds } from './caseSelection'
import { LAB_SHEETS, type inspectGroups } from './readers/inspections'

const newChoice = (idList: string[] = []): LabSheetChoice => ({ idList, genDataType: 'ChartAndData' })

function stored() {
  const choices = storage.get('modality')
  return isRecord(choices) ? choices : {}
}

/**
 * Keeps which records of each lab sheet go into the case-discussion file, and how they are shown. The page that builds
 * the file reads this from storage.
 */
export function useSheetChoices() {
  const choices = ref(stored())

  function keep(all: Record<string, LabSheetChoice>) {
    choices.value = all
    storage.set('modality', all)
  }

  function change(sheet: string, changes: (choice: LabSheetChoice) => Partial<LabSheetChoice>) {
    const choice = stored()[sheet] ?? newChoice()
    keep({ ...stored(), [sheet]: { ...choice, ...changes(choice) } })
  }

  return {
    /** Starts with the choices that are stored already, or else with every usable record of each lab sheet. */
    start(groups: ReturnType<typeof inspectGroups>) {
      const defaults = groups
        .filter(({ key }) => LAB_SHEETS.includes(key))
        .map(({ key, items }) => [key, newChoice(selectableIds(items.map((entry) => entry.record)))])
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
