import { useMemo } from 'react';
import { View } from 'react-native';
import { Circle, Line, Path, Svg } from 'react-native-svg';
import { useDrawingWidth } from '../../app/kit/useDrawingWidth.ts';
import { useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { ChartCard } from './ChartCard.tsx';
import { chartWords } from './chartWords.ts';
import { type MetricPoint, metricPlot, type PlotPoint, valueRange } from './metricPlot.ts';
import { useTouched } from './useTouched.ts';
import { ChartLabel, SeriesDays, TouchedLine, ValueAxis } from './ValueAxis.tsx';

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
  return (
    <ChartCard label={label} unit={unit} decimals={decimals} series={series}>
      <Drawing {...{ label, unit, series, height, decimals, goal }} />
    </ChartCard>
  );
}

function Drawing({ label, unit, series, height, decimals, goal }: Required<MetricChartProps>) {
  const colors = useColors();
  const [width, place] = useDrawingWidth();
  const range = useMemo(() => valueRange(series, goal), [series, goal]);
  const { line, span, points, yOf, ...axis } = useMemo(
    () => metricPlot(series, range, width, height),
    [series, range, width, height],
  );
  const [touched, touch] = useTouched(points);
  const marked = touched ?? points.at(-1)!;
  return (
    <>
      <View {...place} {...touch} role="img" aria-label={chartWords(label, series, unit, decimals)}>
        <Svg width="100%" height={height} viewBox={`0 0 ${width} ${height}`}>
          <ValueAxis {...axis} />
          {span && <Path d={span} fill={colors.primary} fillOpacity={0.18} />}
          {touched && <TouchedLine x={touched.x} bottom={axis.bottom} />}
          <Path d={line} fill="none" stroke={colors.primary} strokeWidth={1.6} strokeLinejoin="round" />
          {goal > 0 && (
            <>
              <Line
                x1={axis.left}
                x2={axis.right}
                y1={yOf(goal)}
                y2={yOf(goal)}
                stroke={colors.mutedText}
                strokeOpacity={0.6}
                strokeWidth={1.5}
                strokeDasharray="4 4"
              />
              <ChartLabel x={width - 6} y={yOf(goal) - 3} size={9}>
                {either(`${goal}${unit} goal`, `objectif ${goal}${unit}`)}
              </ChartLabel>
            </>
          )}
          <Circle cx={marked.x} cy={marked.y} r={touched ? 4 : 2.5} fill={colors.primary} />
        </Svg>
      </View>
      <SeriesDays
        first={series[0]!.date}
        last={series.at(-1)!.date}
        touched={touched && pointText(touched, unit, decimals)}
      />
    </>
  );
}

function pointText({ date, value, week }: PlotPoint, unit: string, decimals: number): string {
  const day = fmtDate(date);
  const figure = written(value, decimals) + unit;
  if (!week) return `${day}: ${figure}`;
  const [low, high] = [written(week.low, decimals), written(week.high, decimals)];
  return either(
    `Week of ${day}: ${figure} on average, ${low} to ${high}`,
    `Semaine du ${day} : ${figure} en moyenne, de ${low} à ${high}`,
  );
}
