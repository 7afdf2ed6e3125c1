import { table } from '../world'
import { daysAgo, minutesAgo } from './dates'
import { usersIn } from './users'

/**
 * A gain or loss of wish lamps or points, which doctors get for recruiting patients. Tables of bookings are newest
 * first.
 */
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
    // Three bookings in a row are of the same day, so that a full page of the list ends within a month.
    at: index ? daysAgo(Math.ceil(index / 3) * 25) - index * 420_000 : minutesAgo(1),
  })),
)

const SEEDED_POINTS = 15

/** The gains and losses of points, which add up to each doctor's balance. */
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
