import { groupBy } from '@/common/grouping'
import type { ImMessage } from '@/features/chat/api'

function picturesOf({ msgType, content, msgExtData }: ImMessage): string[] {
  if (msgType === 'Picture') return content ? [content] : []
  return (msgType === 'Inquiry' ? msgExtData?.trade?.diseaseAttachment : msgExtData?.pictureUrl) ?? []
}

/** The addresses of the pictures in chat messages, grouped under the messages' date labels. */
export const pictureGroups = (messages: readonly ImMessage[]) =>
  groupBy(messages, (message) => message.showPicDateDesc)
    .map(({ key, items }) => ({ label: key, pictures: items.flatMap(picturesOf) }))
    .filter(({ pictures }) => pictures.length)
