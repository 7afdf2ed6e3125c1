import { LineChart, PieChart, ScatterChart } from 'echarts/charts'
import {
  DataZoomInsideComponent,
  GridComponent,
  LegendPlainComponent,
  MarkAreaComponent,
  MarkLineComponent,
  TitleComponent,
  TooltipComponent,
} from 'echarts/components'
import { use } from 'echarts/core'
import { LabelLayout } from 'echarts/features'
import { SVGRenderer } from 'echarts/renderers'

use([LineChart, PieChart, ScatterChart, LabelLayout, SVGRenderer])
use([DataZoomInsideComponent, GridComponent, LegendPlainComponent])
use([MarkAreaComponent, MarkLineComponent, TitleComponent, TooltipComponent])

export { init } from 'echarts/core'
