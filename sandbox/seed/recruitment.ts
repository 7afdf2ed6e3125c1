import { table } from '../world'
import { daysAgo, minutesAgo } from './dates'
import { usersIn } from './users'

/** A gain or loss of wish lamps or points. Tables of them are kept newest first. */
export interface Booking {
  userId: string
  title: string
  at: number
  change: number
}

export const lampsIn = table((): Booking[] =>
  Array.from({ length: 46 }, (_, index) => ({
    userId: 'doctor',
    ...(index === 5 ? { title: '心愿灯兑换澜豆', change: -20 } : { title: '患者扫码绑定', change: 1 }),
    // A full page ends amid a run of one day, so that a month always crosses it.
    at: index ? daysAgo(Math.ceil(index / 3) * 25) - index * 420_000 : minutesAgo(1),
  })),
)

const SEEDED_POINTS = 15

/** They add up to each doctor's balance. */
export const pointsIn = table((world): Booking[] =>
  usersIn(world).flatMap(({ id, physician }) =>
    Array.from({ length: Math.floor((physician?.prizeAmount ?? 0) / SEEDED_POINTS) }, (_, index) => ({
      userId: id,
      title: index % 3 ? '邀请医生注册' : '受邀医生完成认证',
      at: daysAgo(Math.floor(index / 3) * 50 + 35) - index * 420_000,
      change: SEEDED_POINTS,
    })),
  ),
)
