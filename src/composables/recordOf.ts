import { loadNewest, type Loader } from './useLoader'

/** A record of the server that a form edits, and the draft from which that form starts. */
export interface FormRecord<Draft> {
  /** The record as the server gave it. */
  stored: () => unknown
  draft: () => Draft | false
  reload: () => Promise<Draft | false>
}

/** Makes the record that a form edits from its loader. `draftOf` gives the draft from which the form starts. */
export function recordOf<Stored, Draft>(
  loader: Loader<Stored>,
  draftOf: (stored: Stored) => Draft,
): FormRecord<Draft> {
  const draft = () => loader.data !== false && draftOf(loader.data)
  const reload = async () => (await loadNewest(loader)) !== false && draft()
  return { stored: () => loader.data, draft, reload }
}
