/*
 * Shows the weather card of a plan in one of two states. With weather it lists the facts and the
 * verdict, plus a switch that hands the wind setting to the planner. Without it, a muted line
 * gives the reason or says that the forecast is being fetched.
 */
import { Section } from '../../app/kit/Section.tsx';
import { SwitchLine } from '../../app/kit/SwitchLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { weatherFacts } from '../routeWeather/weatherFacts.ts';
import type { PlannerProps } from './planner.ts';

/** The weather of the whole ride, or why there is none. */
export function PlanWeather({ planner }: PlannerProps) {
  const weather = useStore(planner, ({ plan }) => plan?.weather);
  // The reason why there is no forecast. While both this and the weather are missing, the card
  // says it is still fetching.
  const gap = useStore(planner, ({ plan }) => plan?.forecastGap);
  const isWindIn = useStore(planner, ({ answers }) => answers.isWindIn);
  return (
    <Section title={either('Weather', 'Météo')}>
      {weather ? (
        <>
          <Words>{[...weatherFacts(weather.summary), weather.verdict].join(' · ')}</Words>
          <SwitchLine
            label={
              either('Take the wind into account', 'Tenir compte du vent') +
              windText(weather.summary.net_head_kmh)
            }
            value={isWindIn}
            onValueChange={planner.setWind}
          />
        </>
      ) : (
        <Words tone="muted" live>
          {gap ?? either('Fetching forecast…', 'Prévision en cours…')}
          {!!gap &&
            isWindIn &&
            either(' The plan ignores the wind.', ' Le plan ne tient pas compte du vent.')}
        </Words>
      )}
    </Section>
  );
}

/**
 * A positive figure is a headwind. The size is taken without its sign because the words carry the
 * direction: 7 reads as against you, -7 as from behind.
 */
function windText(headKmh: number): string {
  const size = wholeNumber(Math.abs(headKmh));
  // Strictly below 1 km/h either way counts as balanced: 0.8 evens out, while exactly 1 is
  // reported as headwind.
  if (Math.abs(headKmh) < 1) {
    return either(' (it evens out on this route)', ' (il s’équilibre sur cet itinéraire)');
  }
  return headKmh > 0
    ? either(` (on average ~${size} km/h against you)`, ` (en moyenne ~${size} km/h de face)`)
    : either(` (on average ~${size} km/h from behind)`, ` (en moyenne ~${size} km/h dans le dos)`);
}
