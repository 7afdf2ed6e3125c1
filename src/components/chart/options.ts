import type { EChartsOption, LineSeriesOption, ScatterSeriesOption } from 'echarts'

const colors = getComputedStyle(document.documentElement)
const color = (token: string) => colors.getPropertyValue(`--color-${token}`).trim()

const BRAND = color('primary')
const TEXT = color('text-muted')
const LINE = color('line')
const ALARM = color('danger')
const LIMIT = color('warning')
const BAND = `${color('success')}14`
const FONT_SIZE = 12
/** The app's own typeface, for all texts in charts. */
export const TYPEFACE = { fontFamily: getComputedStyle(document.body).fontFamily }
const STRONG = ['primary', 'success', 'warning', 'purple', 'danger'].map(color)
const PALETTE = [...STRONG, ...STRONG.map((strong) => `${strong}80`)]
/**
 * The colours of bubble charts. Bubbles are pale, so they need ten colours of their own: in `PALETTE` the sixth is the
 * first at half strength, and both would look the same.
 */
// prettier-ignore
const BUBBLES = [
  '#1890FF', '#91CB74', '#FAC858', '#EE6666', '#73C0DE', '#3CA272', '#FC8452', '#9A60B4', '#ea7ccc', '#cda819',
]

const LEGEND = {
  icon: 'circle',
  itemWidth: 8,
  itemHeight: 8,
  textStyle: { color: TEXT, fontSize: FONT_SIZE },
}

/** The tooltip of charts. It is drawn as text, never as markup, since names in it come from the server. */
const TOOLTIP = { renderMode: 'richText', confine: true, borderColor: LINE } as const

interface Axes {
  categories: Array<string | { value: string; textStyle: { color?: string } }>
  /** How many categories of the chart show at a time; the rest are reached by dragging. */
  visible?: number
  /** Whether the chart first shows its last categories, in place of the first ones. */
  fromEnd?: boolean
  rotateLabels?: boolean
  max?: number
  divisions?: number
  /** The unit, written after each number of the value axis. */
  unit?: string
}

function axes({
  categories,
  visible = Infinity,
  fromEnd,
  rotateLabels,
  max,
  divisions = 5,
  unit = '',
}: Axes) {
  const axisLabel = { color: TEXT, fontSize: FONT_SIZE }
  const splitLine = { show: true, lineStyle: { type: 'dashed', color: LINE } } as const
  return {
    xAxis: {
      type: 'category',
      data: categories,
      // Draws the labels of all categories when they are slanted. If some were left out, a point would be read with its
      // neighbour's date.
      axisLabel: {
        ...axisLabel,
        ...(rotateLabels && { rotate: 40, interval: visible <= 10 ? 0 : 'auto' }),
        width: 120,
        overflow: 'truncate',
      },
      axisLine: { lineStyle: { color: LINE } },
      axisTick: { show: false },
    },
    yAxis: {
      type: 'value',
      min: 0,
      max,
      splitNumber: divisions,
      interval: max && max / divisions,
      axisLabel: { ...axisLabel, formatter: (value: number) => `${Number(value.toFixed(2))}${unit}` },
      splitLine,
    },
    dataZoom:
      categories.length > visible
        ? [
            {
              type: 'inside',
              zoomLock: true,
              startValue: fromEnd ? categories.length - visible : 0,
              endValue: (fromEnd ? categories.length : visible) - 1,
              preventDefaultMouseMove: false,
            },
          ]
        : [],
  } satisfies EChartsOption
}

const STAR = {
  symbol: 'path://M12 1l3.4 7.2 7.6 1-5.6 5.4 1.4 7.8L12 18.6l-6.8 3.8 1.4-7.8L1 9.2l7.6-1z',
  symbolSize: 18,
  itemStyle: { color: '#FAB428' },
}

/** A point of an area chart. */
export interface Point {
  /**
   * The height of the point. Without a value, the line skips the point, which is then drawn at an `edge` of the chart,
   * or as words under its category.
   */
  value?: number
  edge?: 'top' | 'bottom'
  /** The text written at the point, in place of its value. */
  label?: string
  /** Whether the point is drawn in red. */
  alarming?: boolean
}

interface Area extends Axes {
  categories: string[]
  /** The name of the line, shown as a legend if given. */
  name?: string
  points: Point[]
  /** Whether each point is marked, with its value next to it. */
  showPoints?: boolean
  /** Whether the last point is drawn as a star. */
  starLast?: boolean
  /** A pale band across the chart, such as a normal range. Infinity is the end of the chart. */
  band?: { from: number; to: number }
  /** The heights of dashed lines, such as limits. */
  lines?: number[]
  tooltip?: (index: number) => string
}

const NO_VALUE = '-'

/**
 * Keeps the labels of a chart's points from covering each other. Each label moves away from those before it: up, or
 * down if its point is at the upper edge.
 */
function apart(points: Point[]) {
  type Box = { x: number; y: number; width: number; height: number }
  let placed: Box[] = []
  let last = ''
  return ({
    dataIndex = 0,
    seriesIndex,
    rect: symbol,
    labelRect,
  }: {
    dataIndex?: number
    seriesIndex: number
    rect: Box
    labelRect: Box
  }) => {
    const order = `${seriesIndex}${String(dataIndex).padStart(6, '0')}`
    // The chart calls this for each label in order. When the order starts over, the chart is being drawn again, and no
    // label is placed yet.
    if (order <= last) placed = []
    last = order
    const step = points[dataIndex]?.edge === 'top' ? 1 : -1
    // The label starts next to its symbol. `labelRect.y` may still be where the last drawing has moved the label.
    const y = step > 0 ? symbol.y + symbol.height : symbol.y - labelRect.height
    const box = { ...labelRect, y }
    const covers = (other: Box) =>
      Math.abs(box.x + box.width / 2 - other.x - other.width / 2) < (box.width + other.width) / 2 &&
      Math.abs(box.y + box.height / 2 - other.y - other.height / 2) < (box.height + other.height) / 2
    while (placed.some(covers)) box.y += step
    placed.push(box)
    return { dy: box.y - y }
  }
}

export function areaChart({ name, points, showPoints, starLast, band, lines = [], tooltip, ...frame }: Area) {
  const colorStops = [
    { offset: 0, color: `${BRAND}40` },
    { offset: 1, color: `${BRAND}05` },
  ]
  const label = {
    show: !!showPoints,
    color: TEXT,
    fontSize: FONT_SIZE,
    formatter: ({ dataIndex, value }: { dataIndex: number; value?: unknown }) =>
      points[dataIndex]?.label ?? String(value),
  }
  const categories = frame.categories.map((category, index) => {
    const { value, edge, label: words, alarming } = points[index] ?? {}
    if (value !== undefined || edge || !words) return category
    return {
      value: `${category} ${words.replaceAll('\n', ' ')}`,
      textStyle: { color: alarming ? ALARM : TEXT },
    }
  })
  const inRed = { itemStyle: { color: ALARM }, label: { color: ALARM } }

  const labelLayout = apart(points)
  const line: LineSeriesOption = {
    type: 'line',
    name,
    data: points.map(({ value = NO_VALUE, alarming }, index) => ({
      value,
      ...(alarming && inRed),
      ...(starLast && index === points.length - 1 && STAR),
    })),
    smooth: true,
    smoothMonotone: 'x',
    connectNulls: true,
    showSymbol: !!(showPoints || starLast),
    ...(starLast && { symbolSize: 0, showAllSymbol: true }),
    label,
    labelLayout,
    areaStyle: { color: { type: 'linear', x: 0, y: 0, x2: 0, y2: 1, colorStops } },
    markArea: {
      silent: true,
      itemStyle: { color: BAND },
      data: band ? [[{ yAxis: band.from }, { yAxis: band.to === Infinity ? frame.max : band.to }]] : [],
    },
    markLine: {
      silent: true,
      symbol: 'none',
      lineStyle: { type: 'dashed', color: LIMIT },
      label: { show: false },
      data: lines.map((yAxis) => ({ yAxis })),
    },
  }
  const atEdges: ScatterSeriesOption = {
    type: 'scatter',
    data: points.map(({ value, edge, alarming }) => {
      if (value !== undefined || !edge) return NO_VALUE
      const look = alarming ? inRed : undefined
      const place =
        edge === 'top'
          ? { value: frame.max ?? 0, position: 'bottom' as const }
          : { value: 0, position: 'top' as const, symbolRotate: 180 }
      return { ...place, ...look, label: { ...look?.label, position: place.position } }
    }),
    symbol: 'triangle',
    symbolSize: 9,
    label,
    labelLayout,
  }
  return {
    ...axes({ ...frame, categories }),
    color: [BRAND],
    grid: { top: name ? 44 : 20, right: 16, bottom: 4, left: 4 },
    legend: { ...LEGEND, show: !!name, data: name ? [name] : [], top: 0, left: 0, selectedMode: false },
    tooltip: {
      ...TOOLTIP,
      trigger: 'axis',
      formatter: tooltip && ((items) => tooltip([items].flat()[0]?.dataIndex ?? 0)),
    },
    series: [line, atEdges],
  } satisfies EChartsOption
}

interface Ring {
  title: string
  /**
   * The slices of the ring. A slice without `label` has no text beside it, and a hidden one keeps its legend entry.
   * `color` is a place in the palette.
   */
  slices: Array<{ name: string; value: number; color: number; label?: string; hidden?: boolean }>
}

export function ringChart({ title, slices }: Ring): EChartsOption {
  const selected = Object.fromEntries(slices.map(({ name, hidden }) => [name, !hidden]))
  return {
    title: {
      text: title,
      left: 'center',
      top: 110,
      textVerticalAlign: 'middle',
      padding: 0,
      textStyle: { fontSize: 14 },
    },
    legend: { ...LEGEND, top: 220, selected },
    series: {
      type: 'pie',
      center: ['50%', 110],
      // The inner and outer radius of the ring: small enough to leave the labels their room on the narrowest phones.
      radius: [37, 61],
      label: { bleedMargin: 0, distanceToLabelLine: 2, lineHeight: 13, minMargin: 8 },
      labelLine: { length: 14, length2: 2 },
      data: slices.map(({ name, value, color, label }) => ({
        name,
        value,
        itemStyle: { color: PALETTE[color % PALETTE.length] },
        label: {
          show: !!label,
          formatter: () => label ?? '',
          color: TEXT,
          fontSize: FONT_SIZE,
          overflow: 'break',
        },
        labelLine: { show: !!label },
      })),
    },
  }
}

interface Bubbles extends Axes {
  /** The bubbles, by series. `x` is the index of a category; `radius` is in px. */
  series: Array<{ name: string; points: Array<{ x: number; y: number; radius: number; label?: string }> }>
}

export function bubbleChart({ series, ...frame }: Bubbles): EChartsOption {
  return {
    ...axes(frame),
    color: BUBBLES,
    grid: {
      top: 24,
      right: 16,
      bottom: (frame.rotateLabels ? 48 : 12) + 22 * Math.ceil(series.length / 4),
      left: 4,
    },
    legend: { ...LEGEND, bottom: 0 },
    tooltip: TOOLTIP,
    series: series.map(({ name, points }) => ({
      type: 'scatter',
      name,
      itemStyle: { opacity: 0.4 },
      data: points.map(({ x, y, radius, label }) => ({
        value: [x, y],
        symbolSize: 2 * radius,
        label: {
          show: !!label,
          formatter: () => label ?? '',
          color: color('text'),
          fontSize: FONT_SIZE,
          opacity: 1,
        },
      })),
    })),
  }
}
