import { View } from 'react-native';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { DayLines } from '../charts/DayLines.tsx';
import { seriesOf } from '../charts/metricPlot.ts';
import type { FitnessPoint } from './trainingLoad.ts';

/** Draws fitness and fatigue day by day, for at least two days. */
export function FitnessChart({ chart }: { chart: readonly FitnessPoint[] }) {
  const colors = useColors();
  const lines = [
    {
      label: either('Fitness', 'Condition physique'),
      series: seriesOf(chart, 'fitness'),
      color: colors.primary,
    },
    { label: 'Fatigue', series: seriesOf(chart, 'fatigue'), color: colors.mutedText, isDashed: true },
  ];
  const highest = Math.max(...chart.flatMap(({ fitness, fatigue }) => [fitness, fatigue]));
  return (
    <Stack gap={6}>
      <Row gap={16}>
        {lines.map(({ label, color }) => (
          <Row key={label} gap={6}>
            <View style={{ width: 14, height: 3, borderRadius: 2, backgroundColor: color }} />
            <Words as="small" tone="muted">
              {label}
            </Words>
          </Row>
        ))}
      </Row>
      <DayLines lines={lines} range={{ min: 0, max: 1.1 * highest || 1 }} height={110} />
    </Stack>
  );
}
