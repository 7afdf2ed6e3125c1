import type { NewMessage } from '../chat/compose'
import { postMessage } from '../chat/post'
import type { IssuedPlan, IssuedTask } from '../seed/issuedPlans'
import type { Context } from '../serve'

function messageOf({
  taskType = 'Remind',
  contentType,
  content,
  targetId,
  extData,
}: IssuedTask): Omit<NewMessage, 'from'> {
  if (contentType === 'Voice')
    return { msgType: 'Voice', content, msgExtData: { voiceTime: extData?.voiceLength } }
  const msgType = taskType === 'MedicalRecordReminder' ? 'Remind' : taskType
  return { msgType, content, msgExtData: { targetId, pictureUrl: extData?.pictureUrl } }
}

/** Sends a plan's task to the patient's chat. If the task is a form, it then refers to the copy that was sent last. */
export function deliver(task: IssuedTask, issued: IssuedPlan, { world, user }: Context) {
  task.formRecordId = postMessage(world, issued, { ...messageOf(task), from: user.id }).formRecordId
}
