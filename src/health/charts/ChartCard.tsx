import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { figureText } from './figureText.ts';
import type { MetricPoint } from './metricPlot.ts';

interface ChartCardProps {
  label: string;
  /** Follows the value at once: " kg" with its blank. */
  unit: string;
  decimals: number;
  series: readonly MetricPoint[];
  style?: StyleProp<ViewStyle>;
  /** The drawing; a single day has none. */
  children: ReactNode;
}

/** The frame of a chart: what it shows, and the latest value in large. */
export function ChartCard({ label, unit, decimals, series, style, children }: ChartCardProps) {
  const last = series.at(-1);
  return (
    <Card style={style}>
      <Stack gap={6}>
        <Row spread wrap={false}>
          <Words tone="muted">{label}</Words>
          {last && (
            <Words as="title" tabular>
              {figureText(last.value, unit, decimals)}
            </Words>
          )}
        </Row>
        {series.length > 1 ? (
          children
        ) : (
          <Words tone="muted">{either('Not enough data yet.', 'Pas encore assez de données.')}</Words>
        )}
      </Stack>
    </Card>
  );
}
