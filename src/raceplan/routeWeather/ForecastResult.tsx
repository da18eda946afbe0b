/*
 * Presents a finished forecast in two parts that the screen places in separate columns. OnTheWay
 * gives the verdict and the table of hours, and ForecastViews gives the chart, the map and the
 * sky. Both take the same Forecast object and pass it or pieces of it down; nothing is fetched or
 * kept here. Most of the figures come from its plan, while the date, the hours and the dark flags
 * lie beside it.
 */
import { StyleSheet, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { Chip } from '../../app/kit/Chip.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { plainNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { dayName } from './DaysCard.tsx';
import { ForecastChart, NIGHT_OPACITY } from './ForecastChart.tsx';
import { HourTable } from './HourTable.tsx';
import type { Forecast } from './routeForecast.ts';
import { SkyCard } from './SkyCard.tsx';
import { WeatherMap } from './WeatherMap.tsx';
import { weatherFacts } from './weatherFacts.ts';

/** What a rider wants to know first: how the ride goes, hour by hour. */
export const OnTheWay = ({ forecast }: { forecast: Forecast }) => (
  <>
    <Verdict forecast={forecast} />
    <Section
      title={either('On the way', 'En chemin')}
      description={either('Time, distance, temperature and wind', 'Heure, distance, température et vent')}
    >
      <HourTable hours={forecast.hours} date={forecast.date} />
    </Section>
  </>
);

/** The whole ride at a glance: the profile, the map, and sun and moon. */
export function ForecastViews({ forecast }: { forecast: Forecast }) {
  const { plan, dark } = forecast;
  const colors = useColors();
  // The swatch for darkness appears only if some part of the ride is dark, and it combines the
  // same text colour and opacity as the chart's background so that the two match. The opacity is
  // appended as hex digits, so the text colour has to be a six-digit hex value. Without segments
  // there is nothing to draw on a map, and its whole section is left out.
  return (
    <>
      <Section
        title={either('Profile', 'Profil')}
        description={either(
          'temperature line · numbers = temp/feels (°C) · rain bars (peak mm) · wind (km/h)',
          'courbe de température · chiffres = temp./ressentie (°C) · barres de pluie (maximum en mm) · vent (km/h)',
        )}
      >
        <ForecastChart forecast={forecast} />
        <Row gap={12} style={{ rowGap: 4 }}>
          {plan.legend.map(({ key, label, color }) => (
            <Swatch key={key} label={label} color={color} />
          ))}
          {dark.includes(true) && (
            <Swatch label={either('dark', 'nuit')} color={`${colors.text}${NIGHT_OPACITY}`} />
          )}
        </Row>
      </Section>
      {plan.segments.length > 0 && (
        <Section
          title={either('Map', 'Carte')}
          description={either(
            'Route coloured by temperature · wind arrows · start green, finish red.',
            'Itinéraire coloré selon la température · flèches du vent · départ vert, arrivée rouge.',
          )}
        >
          <WeatherMap forecast={forecast} />
        </Section>
      )}
      <SkyCard sky={plan.astro} />
    </>
  );
}

/**
 * Wrapping is off so that a long label cannot drop below its coloured square.
 */
const Swatch = ({ label, color }: { label: string; color: string }) => (
  <Row gap={5} wrap={false}>
    <View style={[styles.swatch, { backgroundColor: color }]} />
    <Words as="small">{label}</Words>
  </Row>
);

function Verdict({ forecast: { plan, date, day, otherClock } }: { forecast: Forecast }) {
  const colors = useColors();
  const { state, headline, detail } = plan.verdict;
  const { summary } = plan;
  // Any state other than 'ok' counts as a warning, so a newly added state would get the warning
  // colours without a change here.
  const isFine = state === 'ok';
  // The labels double as React keys below, so no two of them may be equal. The distance arrives in
  // metres: 42,500 is shown as 42.5 km.
  const chips = [
    `${plainNumber(summary.distance_m / 1000, 1)} km`,
    either(`finish ${summary.finish}`, `arrivée ${summary.finish}`),
    ...weatherFacts(summary),
  ];
  // The comparison with null matters because the first day has index 0, which a plain truth test
  // would take for the whole route.
  const part = day === null ? either('Whole route', 'Itinéraire entier') : dayName(day);
  return (
    <Card style={{ borderWidth: 2, borderColor: isFine ? colors.success : colors.warning }}>
      <Stack gap={6}>
        <Words as="small" tone="muted" tabular>
          {`${part} · ${fmtDate(date)} · ${summary.start} · ${plainNumber(summary.pace_kmh, 1)} km/h`}
        </Words>
        <Words as="title" level={2} tone={isFine ? 'success' : 'warning'} live>
          {headline}
        </Words>
        <Words>{detail}</Words>
        {otherClock && <Words>{otherClock}</Words>}
        <Row gap={6} style={{ marginTop: 4 }}>
          {chips.map((label) => (
            <Chip key={label} label={label} />
          ))}
        </Row>
      </Stack>
    </Card>
  );
}

const styles = StyleSheet.create({ swatch: { width: 12, height: 12, borderRadius: 2 } });
