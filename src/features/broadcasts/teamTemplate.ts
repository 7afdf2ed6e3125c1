import type { Answer } from '@/features/answers/answer'
import { addTemplate } from '@/features/answers/templates/addTemplate'

/** Saves a text as a template of the team. A failure shows no toast, since it would seem to be about the message. */
export const addTeamTemplate = (teamId: string, { content, picList }: Answer) =>
  addTemplate(
    {
      teamId,
      templateType: 'Team',
      contentType: 'Text',
      content,
      title: '',
      extData: { voiceLength: 0, pictureUrl: picList },
    },
    { showError: false },
  )
