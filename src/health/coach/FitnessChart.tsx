import { useMemo } from 'react';
import { View } from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { useDrawingWidth } from '../../app/kit/useDrawingWidth.ts';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { chartWords } from '../charts/chartWords.ts';
import { axisWidth, linePath } from '../charts/metricPlot.ts';
import { niceTicks } from '../charts/niceTicks.ts';
import { useTouched } from '../charts/useTouched.ts';
import { SeriesDays, TouchedLine, ValueAxis } from '../charts/ValueAxis.tsx';
import type { FitnessPoint } from './trainingLoad.ts';

const HEIGHT = 110;
const TOP = 6;
const BOTTOM = 104;
const FATIGUE_OPACITY = 0.7;

/** Fitness and fatigue day by day, of at least two days. */
export function FitnessChart({ chart }: { chart: readonly FitnessPoint[] }) {
  const colors = useColors();
  const [width, place] = useDrawingWidth();
  const { fitness, fatigue, points, ...axis } = useMemo(() => fitnessPlot(chart, width), [chart, width]);
  const [fitnessName, fatigueName] = [either('Fitness', 'Condition physique'), 'Fatigue'];
  const [touched, touch] = useTouched(points);
  const words = (name: string, value: 'fitness' | 'fatigue') =>
    chartWords(
      name,
      chart.map((point) => ({ date: point.date, value: point[value] })),
    );
  return (
    <Stack gap={6}>
      <Row gap={16}>
        <LegendEntry label={fitnessName} color={colors.primary} />
        <LegendEntry label={fatigueName} color={colors.mutedText} opacity={FATIGUE_OPACITY} />
      </Row>
      <View
        {...place}
        {...touch}
        role="img"
        aria-label={`${words(fitnessName, 'fitness')} ${words(fatigueName, 'fatigue')}`}
      >
        <Svg width="100%" height={HEIGHT} viewBox={`0 0 ${width} ${HEIGHT}`}>
          <ValueAxis {...axis} />
          {touched && <TouchedLine x={touched.x} bottom={BOTTOM} />}
          <Path
            d={fatigue}
            fill="none"
            stroke={colors.mutedText}
            strokeWidth={1.2}
            strokeDasharray="3 3"
            strokeOpacity={FATIGUE_OPACITY}
          />
          <Path d={fitness} fill="none" stroke={colors.primary} strokeWidth={1.8} strokeLinejoin="round" />
        </Svg>
      </View>
      <SeriesDays
        first={chart[0]!.date}
        last={chart.at(-1)!.date}
        left={axis.left}
        touched={
          touched &&
          `${fmtDate(touched.date)}: ${fitnessName} ${written(touched.fitness)}, ${fatigueName} ${written(touched.fatigue)}`
        }
      />
    </Stack>
  );
}

function fitnessPlot(chart: readonly FitnessPoint[], width: number) {
  const top = 1.1 * Math.max(...chart.flatMap(({ fitness, fatigue }) => [fitness, fatigue])) || 1;
  const { ticks: values, decimals } = niceTicks(0, top);
  const ticks = values.map((value) => ({ value, label: written(value, decimals) }));
  const left = axisWidth(ticks.map(({ label }) => label));
  const right = width - 2;
  const yOf = (value: number) => TOP + (BOTTOM - TOP) * (1 - value / top);
  const points = chart.map((point, i) => ({ ...point, x: left + ((right - left) * i) / (chart.length - 1) }));
  const line = (value: 'fitness' | 'fatigue') =>
    linePath(
      points.map(({ x, [value]: height }) => ({ x, y: yOf(height) })),
      1,
    );
  return {
    left,
    right,
    bottom: BOTTOM,
    points,
    ticks: ticks.filter(({ value }) => value > 0).map(({ value, label }) => ({ label, y: yOf(value) })),
    fitness: line('fitness'),
    fatigue: line('fatigue'),
  };
}

const LegendEntry = ({ label, color, opacity }: { label: string; color: string; opacity?: number }) => (
  <Row gap={6}>
    <View style={{ width: 14, height: 3, borderRadius: 2, backgroundColor: color, opacity }} />
    <Words as="small" tone="muted">
      {label}
    </Words>
  </Row>
);
