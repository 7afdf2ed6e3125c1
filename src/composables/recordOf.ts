import { loadNewest, type Loader } from './useLoader'

/** A record of the server, and the draft that its form starts from. */
export interface FormRecord<Draft> {
  /** The record as the server gave it. */
  stored: () => unknown
  draft: () => Draft | false
  reload: () => Promise<Draft | false>
}

export function recordOf<Stored, Draft>(
  loader: Loader<Stored>,
  draftOf: (stored: Stored) => Draft,
): FormRecord<Draft> {
  const draft = () => loader.data !== false && draftOf(loader.data)
  const reload = async () => (await loadNewest(loader)) !== false && draft()
  return { stored: () => loader.data, draft, reload }
}
