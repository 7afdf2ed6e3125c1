/** An article as the education picker hands it on. */
export interface PickedArticle {
  id: string
  title?: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The ticks so far. Only `patientEducation_mass` holds a confirmed choice. */
    patientEducation: PickedArticle[]
    patientEducation_mass: PickedArticle[]
  }
}
