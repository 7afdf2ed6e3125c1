import type { Create, Write } from '@/common/server/endpoints'

export interface Feedback {
  content: string
  /** The pictures' addresses. */
  attchmentObj: string[]
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /** An empty `headPic` stands for the default picture. */
    '/physicianTemp/personal': Write<{ headPic: string; intro: string; specialty: string }>
    '/feedback/add': Create<Feedback & { feedbackType: 'Doctor' }>
  }
}
