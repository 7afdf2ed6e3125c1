const GREETINGS = [
  [20, '晚上好'],
  [14, '下午好'],
  [12, '中午好'],
  [9, '上午好'],
] as const

export const greetingAt = (hour: number) => GREETINGS.find(([from]) => hour >= from)?.[1] ?? '早上好'
