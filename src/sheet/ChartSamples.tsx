/*
 * Draws one chart from 90 made-up daily values and a second from the first value alone.
 */
import { Section } from '../app/kit/Section.tsx';
import { addDays } from '../base/calendarDays.ts';
import { MetricChart } from '../health/charts/MetricChart.tsx';

/**
 * The trend falls by 1 in 60 days, from 74 on day 0 to about 72.5 on day 89, with two sine waves
 * on top.
 */
const WEIGHTS = Array.from({ length: 90 }, (_, day) => ({
  date: addDays('2026-03-01', day),
  value: 74 - day / 60 + Math.sin(day / 4) * 0.4 + Math.sin(day * 2.3) * 0.2,
}));

export const ChartSamples = () => (
  <Section title="MetricChart">
    <MetricChart label="Weight" unit=" kg" decimals={1} goal={72} series={WEIGHTS} />
    <MetricChart label="HRV" unit=" ms" series={WEIGHTS.slice(0, 1)} />
  </Section>
);
