import { setTimeout } from 'node:timers/promises'
import { fileAt } from './engine/files'
import { refuse, serve } from './serve'

const TRANSCRIBING_MS = 600

export const answers = serve({
  // The sandbox can't recognise speech, so every stored recording gives the same text.
  '/orvenaReplyTemplate/getVoiceText': async ({ model }, { world }) => {
    if (!fileAt(world, model.content)) refuse(-404, '语音文件不存在')
    await setTimeout(TRANSCRIBING_MS)
    return { data: { content: '请按时服药，多喝水，注意休息。如果症状加重，请及时到医院就诊。' } }
  },
})
