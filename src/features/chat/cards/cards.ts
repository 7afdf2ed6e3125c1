import type { Component } from 'vue'
import type { CardName } from '../kinds'
import type { CardProps } from '../messages/context'
import MessageImRecord from './MessageImRecord.vue'
import MessageItem1v1 from './MessageItem1v1.vue'
import MessageItemActionCard from './MessageItemActionCard.vue'
import MessageItemCommon from './MessageItemCommon.vue'
import MessageItemFile from './MessageItemFile.vue'
import MessageItemFollow from './MessageItemFollow.vue'
import MessageItemInquiry from './MessageItemInquiry.vue'
import MessageItemInviteBind from './MessageItemInviteBind.vue'
import MessageItemMdt from './MessageItemMdt.vue'
import MessageItemMedicalAdvice from './MessageItemMedicalAdvice.vue'
import MessageItemMedicalRecord from './MessageItemMedicalRecord.vue'
import MessageItemOrvena from './MessageItemOrvena.vue'
import MessageItemPic from './MessageItemPic.vue'
import MessageItemPrescription from './MessageItemPrescription.vue'
import MessageItemRecord from './MessageItemRecord.vue'
import MessageItemRemind from './MessageItemRemind.vue'
import MessageItemScale from './MessageItemScale.vue'
import MessageItemSystem from './MessageItemSystem.vue'
import MessageItemTalkTime from './MessageItemTalkTime.vue'
import MessageItemText from './MessageItemText.vue'
import MessageItemVideoCommunicate from './MessageItemVideoCommunicate.vue'
import MessageItemVoice from './MessageItemVoice.vue'
import MessageItemWithdraw from './MessageItemWithdraw.vue'
import TeamPatientTransfer from './TeamPatientTransfer.vue'

/** The component that draws each card; `undefined` for messages that `MessageRow` draws by itself. */
export const CARDS: Record<CardName, Component<CardProps> | undefined> = {
  text: MessageItemText,
  picture: MessageItemPic,
  voice: MessageItemVoice,
  call: MessageItemTalkTime,
  file: MessageItemFile,
  action: MessageItemActionCard,
  reportDate: MessageItemRecord,
  record: MessageItemMedicalRecord,
  advice: MessageItemMedicalAdvice,
  task: MessageItemCommon,
  scale: MessageItemScale,
  uploadRemind: MessageItemRemind,
  inquiry: MessageItemInquiry,
  prescription: MessageItemPrescription,
  video: MessageItemVideoCommunicate,
  invitation: MessageItemInviteBind,
  mdt: MessageItemMdt,
  servicePack: MessageItemFollow,
  clinic: MessageItem1v1,
  historyLink: MessageImRecord,
  transfer: TeamPatientTransfer,
  system: MessageItemSystem,
  withdraw: MessageItemWithdraw,
  suggestion: MessageItemOrvena,
  unsupported: undefined,
  nothing: undefined,
}

/** The cards that take the whole row. All others are drawn beside their sender's face. */
export const WIDE_CARDS: readonly CardName[] = ['system', 'withdraw', 'suggestion']
