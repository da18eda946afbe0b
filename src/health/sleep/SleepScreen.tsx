/*
 * Creates one night recorder, shares it with the band controls, and shows the latest night and the
 * trends from its store. Opening the recorder waits for an effect, after the first render.
 */
import { useEffect, useState } from 'react';
import { Page } from '../../app/kit/Page.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { MetricChart } from '../charts/MetricChart.tsx';
import { seriesOf } from '../charts/metricPlot.ts';
import { BandCard } from './BandCard.tsx';
import { LastNight } from './LastNight.tsx';
import { createNightRecorder } from './nightRecorder.ts';

const METRICS = [
  { key: 'overnightRmssdMs', label: either('Overnight HRV (RMSSD)', 'VFC nocturne (RMSSD)'), unit: ' ms' },
  { key: 'restingHrBpm', label: either('Resting HR (night)', 'FC au repos (nuit)'), unit: ' bpm' },
] as const;

export function SleepScreen() {
  // Passes the function itself, so React calls it for the initial state and keeps that recorder
  // across renders.
  const [recorder] = useState(createNightRecorder);
  const { nights } = useStore(recorder);
  const latest = nights.at(-1);
  useEffect(() => {
    recorder.open();
  }, [recorder]);
  return (
    <Page>
      <BandCard recorder={recorder} />
      {latest && <LastNight night={latest} />}
      {METRICS.map(({ key, ...form }) => {
        const series = seriesOf(nights, key);
        // A trend needs at least two points, so a single night draws no chart.
        return series.length > 1 && <MetricChart key={key} {...form} series={series} />;
      })}
    </Page>
  );
}
