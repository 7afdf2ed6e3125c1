import { fileAt } from './engine/files'
import { refuse, serve } from './serve'

export const answers = serve({
  // The sandbox hears nothing, so every stored recording says the same.
  '/orvenaReplyTemplate/getVoiceText': ({ model }, { world }) =>
    fileAt(world, model.content)
      ? { data: { content: '请按时服药，多喝水，注意休息。如果症状加重，请及时到医院就诊。' } }
      : refuse(-404, '语音文件不存在'),
})
