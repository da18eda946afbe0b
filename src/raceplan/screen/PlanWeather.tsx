import { Section } from '../../app/kit/Section.tsx';
import { SwitchLine } from '../../app/kit/SwitchLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { Planner } from './planner.ts';

/** The weather of the whole ride; nothing while there is no forecast. */
export function PlanWeather({ planner }: { planner: Planner }) {
  const weather = useStore(planner, ({ plan }) => plan?.weather);
  const isWindIn = useStore(planner, (state) => state.isWindIn);
  if (!weather) return null;
  const { temp_min_c, temp_max_c, wind_max_kmh, rain_max_mm, net_head_kmh } = weather.summary;
  const rain = rain_max_mm > 0 ? ` · ${either('rain', 'pluie')} ≤${rain_max_mm} mm` : '';
  return (
    <Section title={either('Weather', 'Météo')}>
      <Words>
        {`${temp_min_c}–${temp_max_c}°C · ${either('wind', 'vent')} ≤${wind_max_kmh} km/h${rain} · ${weather.verdict}`}
      </Words>
      <SwitchLine
        label={
          either('Adjust finish for the prevailing wind', "Tenir compte du vent pour l'arrivée") +
          windText(net_head_kmh)
        }
        value={isWindIn}
        onValueChange={planner.setWind}
      />
    </Section>
  );
}

function windText(headKmh: number): string {
  const size = wholeNumber(Math.abs(headKmh));
  if (Math.abs(headKmh) < 1) {
    return either(' (net wind ≈ 0 on this route)', ' (vent moyen ≈ 0 sur ce parcours)');
  }
  return headKmh > 0
    ? either(` (net headwind ~${size} km/h)`, ` (en moyenne ~${size} km/h de face)`)
    : either(` (net tailwind ~${size} km/h)`, ` (en moyenne ~${size} km/h dans le dos)`);
}
