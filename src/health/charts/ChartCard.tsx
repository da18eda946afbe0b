import type { ReactNode } from 'react';
import { Card } from '../../app/kit/Card.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { figureText } from './figureText.ts';
import type { Metric } from './metricPlot.ts';

interface ChartCardProps extends Metric {
  /** The drawing. It is left out when there is only one day. */
  children: ReactNode;
}

/** The frame of a chart: its name, and the latest value in large type. */
export function ChartCard({ label, series, children, ...form }: ChartCardProps) {
  const last = series.at(-1);
  return (
    <Card>
      <Stack gap={6}>
        <Row spread>
          <Words tone="muted">{label}</Words>
          {last && (
            <Words as="title" tabular>
              {figureText(last.value, form)}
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
