import { dateText } from '../seed/dates'
import { dueAt, issuedPlansIn } from '../seed/issuedPlans'
import type { World } from '../world'

/** The issued plans that are neither paused nor stopped. `about`: the fields that identify a plan on the home page. */
export const runningPlans = (world: World) =>
  issuedPlansIn(world)
    .filter(({ isPause, isStop }) => !isPause && !isStop)
    .map((issued) => {
      const { id: targetId, patientId, teamId, plan } = issued
      return { issued, about: { patientId, teamId, targetId, remark: plan.planName } }
    })

/** Every return to hospital that a running plan asks for, with its day. */
export const hospitalReturns = (world: World) =>
  runningPlans(world).flatMap(({ issued, about }) =>
    issued.nodes.flatMap((node) => {
      const due = dueAt(issued, node)
      if (due === undefined || node.isPause) return []
      return node.tasks
        .filter(({ taskType }) => taskType === 'BackHospital')
        .map(({ id, outcome, postponedTo, inHospitalDate }) => ({
          ...about,
          id,
          outcome,
          inHospitalDate,
          subTargetId: node.id,
          day: postponedTo?.slice(0, 10) ?? dateText(due),
        }))
    }),
  )
