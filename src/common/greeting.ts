/** The greetings, each with the hour until which it is used. */
const GREETINGS = [
  [9, '早上好'],
  [12, '上午好'],
  [14, '中午好'],
  [20, '下午好'],
] as const

export const greetingAt = (hour: number) => GREETINGS.find(([until]) => hour < until)?.[1] ?? '晚上好'
