import type { Create, Write } from '@/common/server/endpoints'

export interface Feedback {
  content: string
  /** The addresses of the pictures that belong to the feedback. */
  attchmentObj: string[]
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /** Saves the doctor's picture and texts. An empty `headPic` stands for the default picture. */
    '/physicianTemp/personal': Write<{ headPic: string; intro: string; specialty: string }>
    '/feedback/add': Create<Feedback & { feedbackType: 'Doctor' }>
  }
}
