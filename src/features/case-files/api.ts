import '@/common/storage'

declare module '@/common/storage' {
  interface StorageKeys {
    /** What has been chosen for the case-discussion file under way. */
    caseModuleLists: unknown
  }
}
