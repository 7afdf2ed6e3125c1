import { deviceStorage } from '@/platform/storage'
import { formatDate } from '../dates'
import { isRecord } from '../json'
import { storage } from '../storage'
import type { PlatformRole } from '../user'
import { storeDraft } from './drafts'

/** An unsent item as the first screen lists it: what the doctor took for done, and where a tap leads. */
export interface UnsentNotice {
  /** What the doctor did, such as "处方已签名，未提交"; for a form, its title. */
  what: string
  /** The name of the patient or the receivers, if it is known. */
  whom?: string
  /** When the doctor signed, sent or submitted the item. */
  since?: number | string
  /** The address of the page that a tap on the item opens. */
  to: string
  /** The id of the team in which that page works, if neither the address nor a record says so. */
  team?: string
  /** Where the doctor did it: on the doctors' platform or in the data manager's workspace. */
  platform?: PlatformRole
}

/** An unsent item: something that the user took for done, and that never reached the server. */
export interface UnsentItem extends UnsentNotice {
  id: string
  /** Runs after a tap on the item. Removes an item about which nothing can be done any more. */
  end?(): unknown
}

/** Unsaved edits, of an open page or of one that was open when the app ended. */
export interface StoredForm {
  /**
   * The edits. For a form, the result of `toStoredEdits` (`versions.ts`). A page without a form stores whatever it
   * needs to go on.
   */
  unsaved: object
  /** When the form was last changed. */
  since: string
  /** The form's entry in the list of unsent items. Set from the tap that submits the form until the server has it. */
  submitted?: UnsentNotice
  /** The patient whom the page's address names. */
  patientId?: string
}

declare module '../storage' {
  interface StorageKeys {
    [form: `form-${string}`]: StoredForm
  }
}

export const formKey = (name: string) => `form-${name}` as const
const isFormKey = (key: string): key is ReturnType<typeof formKey> => key.startsWith(formKey(''))

export const readStoredForm = (name: string) => storage.get(formKey(name))
export const storeForm = (name: string, form: StoredForm | undefined) => storeDraft(formKey(name), form)
export const removeFormByKey = (key: string) => isFormKey(key) && storage.remove(key)

/** Whether the doctor had submitted this form, and the app ended before the server had it. */
export const wasSubmitted = (name: string) => !!readStoredForm(name)?.submitted

/** The unsaved fields of a stored form, if there are any. `after`: only if the last change was made since that time. */
export function editedFields<Draft>(name: string, after = 0): Partial<Draft> | undefined {
  const { unsaved, since = '' } = readStoredForm(name) ?? {}
  const edited = isRecord(unsaved) && isRecord(unsaved.edited) ? unsaved.edited : {}
  const isLater = since >= formatDate(after, 'YYYY-MM-DD HH:mm:ss')
  return isLater && Object.keys(edited).length ? (edited as Partial<Draft>) : undefined
}

const storedForms = () =>
  deviceStorage
    .keys()
    .filter(isFormKey)
    .flatMap((key) => {
      const form = storage.get(key)
      return form ? [{ key, ...form }] : []
    })

/** All forms that were submitted and never saved: the app ended first, or the server gave no answer. */
export const submittedForms = () =>
  storedForms().flatMap(({ key, submitted, unsaved }) =>
    submitted ? [{ key, submitted, mayHaveArrived: isRecord(unsaved) && !!unsaved.sent }] : [],
  )

/** Whether a draft is stored, also of a chat, that the doctor has not submitted, or knows to be unsent. */
export const hasStoredDraft = () =>
  storedForms().some(({ submitted }) => !submitted) ||
  deviceStorage.keys().some((key) => key.startsWith('im-'))
