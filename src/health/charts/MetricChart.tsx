import { useColors } from '../../app/theme.tsx';
import { ChartCard } from './ChartCard.tsx';
import { DayLines } from './DayLines.tsx';
import { type Metric, valueRange } from './metricPlot.ts';

interface MetricChartProps extends Metric {
  height?: number;
  /** The target value, drawn as a dashed line when above 0. */
  goal?: number;
}

/** Draws a metric day by day as a line, with its latest value in large type. */
export function MetricChart({ height = 160, goal = 0, ...metric }: MetricChartProps) {
  const { primary } = useColors();
  const range = valueRange(metric.series, goal);
  return (
    <ChartCard {...metric}>
      <DayLines lines={[{ ...metric, color: primary }]} range={range} height={height} goal={goal} />
    </ChartCard>
  );
}
