import { useEffect, useMemo, useState } from 'react';
import { Page } from '../../app/kit/Page.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { MetricChart } from '../charts/MetricChart.tsx';
import { BandCard } from './BandCard.tsx';
import { LastNight } from './LastNight.tsx';
import { createNightRecorder } from './nightRecorder.ts';
import type { SleepNight } from './polarSleep.ts';

export function SleepScreen() {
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
      <NightChart
        label={either('Overnight HRV (RMSSD)', 'VFC nocturne (RMSSD)')}
        unit=" ms"
        nights={nights}
        value="overnightRmssdMs"
      />
      <NightChart
        label={either('Resting HR (night)', 'FC au repos (nuit)')}
        unit=" bpm"
        nights={nights}
        value="restingHrBpm"
      />
    </Page>
  );
}

interface NightChartProps {
  label: string;
  unit: string;
  nights: readonly SleepNight[];
  value: 'overnightRmssdMs' | 'restingHrBpm';
}

/** Nothing before the second night. */
function NightChart({ label, unit, nights, value }: NightChartProps) {
  const series = useMemo(
    () =>
      nights.flatMap(({ date, [value]: measured }) =>
        typeof measured === 'number' ? [{ date, value: measured }] : [],
      ),
    [nights, value],
  );
  return series.length > 1 && <MetricChart label={label} unit={unit} series={series} />;
}
