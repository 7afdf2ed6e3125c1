export const WEEKDAYS = ['周一', '周二', '周三', '周四', '周五', '周六', '周日']

/** The repeat choices of scheduling forms. Mind that "自定义" and Monday are both 0. */
export const popList = [
  { name: '每天', val: 1 },
  { name: '每个工作日', val: 2 },
  { name: '每个周末', val: 3 },
  { name: '自定义', val: 0, child: WEEKDAYS.map((name, val) => ({ name, val })) },
]
