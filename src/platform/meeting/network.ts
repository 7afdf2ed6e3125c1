import { NETWORK_QUALITIES, type NetworkQuality } from './engine'

interface Statistic {
  type: string
  nominated?: boolean
  currentRoundTripTime?: number
  fractionLost?: number
}

/** The grades of a connection. Each allows a longest round trip, in seconds, and a largest share of lost packets. */
const GRADES = [
  { quality: 'excellent', roundTrip: 0.1, loss: 0.01 },
  { quality: 'good', roundTrip: 0.25, loss: 0.04 },
  { quality: 'poor', roundTrip: 0.5, loss: 0.1 },
  { quality: 'bad', roundTrip: 1.5, loss: 0.3 },
] as const

/** Grades the connection to one member of a meeting, by how well our sound and video arrive there. */
export function gradeLink(statistics: readonly Statistic[]): NetworkQuality {
  const route = statistics.find(({ type, nominated }) => type === 'candidate-pair' && nominated)
  const roundTrip = route?.currentRoundTripTime
  if (roundTrip === undefined) return 'undetermined'
  const loss = Math.max(...statistics.map(({ fractionLost = 0 }) => fractionLost))
  return GRADES.find((grade) => roundTrip <= grade.roundTrip && loss <= grade.loss)?.quality ?? 'veryBad'
}

/** The grade of our own network: that of the best connection, since a worse one is the other member's trouble. */
export function bestOf(links: readonly NetworkQuality[]): NetworkQuality {
  if (!links.length) return 'good'
  return NETWORK_QUALITIES.find((quality) => links.includes(quality)) ?? 'undetermined'
}
