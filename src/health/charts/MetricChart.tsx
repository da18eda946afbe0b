import { useMemo } from 'react';
import { useColors } from '../../app/theme.tsx';
import { ChartCard } from './ChartCard.tsx';
import { DayLines } from './DayLines.tsx';
import { type MetricPoint, valueRange } from './metricPlot.ts';

interface MetricChartProps {
  label: string;
  /** Follows each value at once: " kg" with its blank. */
  unit?: string;
  /** The earliest day first. */
  series: readonly MetricPoint[];
  height?: number;
  /** Of the latest value. */
  decimals?: number;
  /** A value to reach, drawn as a dashed line when above 0. */
  goal?: number;
}

/** A metric day by day as a line, with its latest value in large. */
export function MetricChart(props: MetricChartProps) {
  const { label, unit = '', series, height = 160, decimals = 0, goal = 0 } = props;
  const { primary } = useColors();
  const range = useMemo(() => valueRange(series, goal), [series, goal]);
  return (
    <ChartCard label={label} unit={unit} decimals={decimals} series={series}>
      <DayLines
        lines={[{ name: label, series, color: primary }]}
        {...{ range, height, unit, decimals, goal }}
      />
    </ChartCard>
  );
}
