import { computed, reactive } from 'vue'
import { NetworkError, request } from '@/common/server/httpClient'
import { updateApp } from '@/common/server/update'
import { write } from '@/common/server/write'
import type { Tone } from '@/components/tone'
import { isUnchanged } from '@/composables/unchanged'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useToastAndLeave } from '@/composables/useToastAndLeave'
import { msg } from '@/runtime/toast'
import type { SynchroConfig, TransferAudit, TransferStatus } from '../api'
import { nameIn } from './patientLink'

/** The text and colour of each state of a transfer. `reason` is the label in front of the reason for a refusal. */
export const TRANSFER_STATES: Record<TransferStatus, { text: string; tone: Tone; reason?: string }> = {
  None: { text: '待提交', tone: 'neutral' },
  Submit: { text: '待审核', tone: 'warning' },
  Audited: { text: '已通过', tone: 'success' },
  Rejected: { text: '已拒绝', tone: 'danger', reason: '拒绝原因：' },
  Invalid: { text: '已失效', tone: 'neutral', reason: '失效原因：' },
}

const TOO_OLD = '当前版本不支持审核该类患者转移申请，请升级APP至最新版本'

/** The ids of one patient of a transfer request, and of the request. */
interface Subject {
  transferId: string
  transferPatientId: string
}

interface Outcomes {
  /** Called as soon as the server has accepted the decision. */
  accepted?(): unknown
  /** Called after the toast about the accepted decision. */
  done(status: TransferAudit['status']): unknown
  /** Called if somebody else has decided already. */
  changed(): unknown
}

async function readTransfer(id: string) {
  const reply = await request('/team/patient/transfer/get', { id })
  if (!reply.success) throw new NetworkError()
  return reply.data
}

/** Passes or refuses one patient of a request. */
export function useTransferAudit(subject: () => Subject, { accepted, done, changed }: Outcomes) {
  const finish = useToastAndLeave()
  const screen = useScreen()

  async function offerUpdate() {
    const content = '当前版本不支持审核该患者转移，\n请升级APP至最新版本'
    if (await screen.ask({ content, confirmText: '立即更新' })) await updateApp()
  }

  const send = useSubmit(async (verdict: Omit<TransferAudit, 'transferId' | 'transferPatientIds'>) => {
    const { transferId, transferPatientId } = subject()
    const transfer = await readTransfer(transferId)
    const entry = transfer?.patientRelModels?.find(({ id }) => id === transferPatientId)
    if (!(await isUnchanged('Submit', entry?.status))) return changed()
    // A deleted team can't take patients. This is checked only for transfers to a team: a transfer to a doctor gets its
    // team when it is accepted.
    if (verdict.status === 'Audited' && transfer?.transferType === 'TEAM' && transfer.toTeam?.deleted)
      return msg('该团队已删除，只能拒绝')
    if (verdict.status === 'Audited' && transfer && entry?.teamPatient?.patient?.isDeath) {
      const content = `${nameIn(transfer, transferPatientId)}已去世，家属可能会收到转移通知，确定通过？`
      if (!(await screen.ask({ content }))) return
    }
    const body = { transferPatientIds: [transferPatientId], transferId, ...verdict }
    const reply = await write('/team/patient/transfer/request/audit', body, { showError: 'network' })
    if (reply.success) {
      accepted?.()
      return finish('审核成功', { delay: 1200, leave: () => done(verdict.status) })
    }
    if (reply.message === TOO_OLD) return offerUpdate()
    msg(reply.message)
  })

  return reactive({
    busy: computed(() => send.busy),
    refuse: (auditResult: string) => send({ status: 'Rejected', auditResult }),
    pass: (synchroConfigs: SynchroConfig[], teamId?: string) =>
      send({ status: 'Audited', auditResult: '', synchroConfigs, teamId }),
  })
}
