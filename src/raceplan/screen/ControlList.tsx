/*
 * Draws the current plan as a timetable in which controls and pauses follow each other, with a
 * heading wherever a new day begins. The plan's timeline supplies the rows, and the weather of a
 * control is looked up by its index. Amber notes below the rows tell what was left out, what looks
 * odd and where the rider would have to wait. The plan is read deferred but the doubts about the
 * answers are not, so for a moment the notes can be ahead of the rows. Nothing here changes the
 * planner.
 */
import { useDeferredValue } from 'react';
import { StyleSheet, View } from 'react-native';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { Words } from '../../app/kit/Words.tsx';
import { cornerRadius, useColors } from '../../app/theme.tsx';
import { clamp, plainNumber, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { DayHeading } from '../DayHeading.tsx';
import type { ControlWeather } from '../engine/controlWeather.ts';
import { fmtDur } from '../engine/durationText.ts';
import { secondsBetween } from '../engine/rideClock.ts';
import { isEarly, type TimelineControl } from '../engine/timeline.ts';
import { LEAST_RAIN_MM } from '../routeWeather/rideHours.ts';
import { notUnderstood, oddLimits, otherStart } from './controlDoubts.ts';
import { clockBeside, clockOf, signedDur } from './planFigures.ts';
import type { PlannerProps } from './planner.ts';
import { SignalNote, signalOfMargin, signals, toneOfMargin } from './signals.tsx';
import { lengthS, type Pause, pausesAt, timetable } from './timetable.ts';

/** The ride as a timetable: each control with its arrival, day by day. */
export function ControlList({ planner }: PlannerProps) {
  // Fifty controls take a moment to draw, so typing has priority.
  const plan = useDeferredValue(useStore(planner, (state) => state.plan));
  // Joined inside the selector because strings compare by value, whereas a newly built array
  // differs from the last one even with the same content. An empty text means there is nothing to
  // report, and the note is left out.
  const unread = useStore(planner, ({ answers }) => notUnderstood(answers).join(', '));
  const odd = useStore(planner, (state) => oddLimits(state).join(', '));
  const start = useStore(planner, ({ answers }) => otherStart(answers));
  const { border } = useColors();
  // Has to stay below the hooks, which React needs in the same order on every render.
  if (!plan) return null;
  const { controls, beyond, per_control_provisional } = plan.timeline;
  const rows = timetable(plan.timeline);
  const early = controls.filter(isEarly);
  return (
    <Section title={either('Controls', 'Contrôles')}>
      {rows.map(({ time, control, pause }, i) => {
        // The first ten characters of a time are its date, so two rows share a day when these
        // match.
        const day = time.slice(0, 10);
        // The first row has no row before it, so its day is compared with undefined and it always
        // gets a heading. Later rows get one only when the date changes; the others get a thin
        // line.
        const isFirst = day !== rows[i - 1]?.time.slice(0, 10);
        return (
          <Stack key={`${time} ${pause?.label ?? control?.index}`} gap={8}>
            {isFirst ? <DayHeading day={day} /> : <View style={[styles.line, { backgroundColor: border }]} />}
            {pause ? (
              <PauseRow pause={pause} />
            ) : (
              <ControlRow control={control} weather={plan.weather?.controls[control.index]} />
            )}
          </Stack>
        );
      })}
      {!!unread && (
        <SignalNote signal="amber">
          {either('⚠ Not understood, so left out: ', '⚠ Pas compris, donc non pris en compte : ') + unread}
        </SignalNote>
      )}
      {!!start && <SignalNote signal="amber">{`⚠ ${start}`}</SignalNote>}
      {!!odd && <SignalNote signal="amber">{either('⚠ Worth a look: ', '⚠ À vérifier : ') + odd}</SignalNote>}
      {beyond.length > 0 && (
        <SignalNote signal="amber">
          {either(
            '⚠ Beyond the end of the route, so left out: ',
            '⚠ Au-delà de la fin de l’itinéraire, donc non pris en compte : ',
          ) + beyond.join(', ')}
        </SignalNote>
      )}
      {early.length > 0 && (
        <SignalNote signal="amber">
          {either(
            "⏳ You'd reach it before it opens and wait: ",
            '⏳ Vous arriveriez avant l’ouverture et attendriez : ',
          ) + early.map(earlyText).join(', ')}
        </SignalNote>
      )}
      {per_control_provisional && (
        <Words as="small" tone="muted">
          {either(
            'The times at the controls are approximate.',
            'Les heures à chaque contrôle sont approximatives.',
          )}
        </Words>
      )}
    </Section>
  );
}

/**
 * The wait is the timeline's own early_s, not worked out again from the opening time. The caller
 * passes only controls for which isEarly holds.
 */
function earlyText({ label, opens_dt, early_s }: TimelineControl): string {
  const [opens, wait] = [clockOf(opens_dt), fmtDur(early_s)];
  return `${label ?? ''} ${either(`(opens ${opens}, ${wait} early)`, `(ouvre à ${opens}, ${wait} d’avance)`)}`;
}

/** Something between two controls. */
function PauseRow({ pause }: { pause: Pause }) {
  // The clock shows when the pause starts, and lengthS gives how long it lasts. Only a rest gets
  // the moon.
  const { label, km, start, isRest } = pause;
  return (
    <Row wrap={false} gap={12} role="group" aria-label={label} style={styles.row}>
      <Words as="heading" tabular style={styles.time}>
        {clockOf(start)}
      </Words>
      <Words tabular style={styles.middle}>
        {`${isRest ? '🌙 ' : ''}${label} ${fmtDur(lengthS(pause))} · km ${plainNumber(km, 1)}`}
      </Words>
    </Row>
  );
}

interface ControlRowProps {
  control: TimelineControl;
  /**
   * Undefined while the plan has no weather; the right end of the row then shows the margin alone.
   */
  weather: ControlWeather | undefined;
}

function ControlRow({ control, weather }: ControlRowProps) {
  const { distance_km, arrival_dt, moving_time_s, avg_speed_kmh, margin_s } = control;
  const label = control.label ?? '';
  // With large text, the end of the row moves below the rest.
  const flexBasis = useGrown(110);
  // The same test picks the controls for the waiting note under the list, so the hourglass here
  // and that note agree.
  const hasToWait = isEarly(control);
  const pauses = pausesAt(control);
  // Stops shorter than a minute in total are not mentioned: 45 seconds adds nothing to the facts,
  // 60 seconds adds a fourth one. A missing value counts as 0.
  const onTheWayS = control.stops_on_the_way_s ?? 0;
  const facts = [
    `km ${plainNumber(distance_km, 1)}`,
    `${either('ride', 'en selle')} ${fmtDur(moving_time_s)}`,
    `${plainNumber(avg_speed_kmh, 1)} km/h`,
    ...(onTheWayS >= 60
      ? [either(`short stops ${fmtDur(onTheWayS)}`, `courtes pauses ${fmtDur(onTheWayS)}`)]
      : []),
  ];
  // The margin can be null. It is then muted instead of getting a tone from toneOfMargin, but
  // signedDur still receives the null and has to accept it.
  return (
    <Row gap={12} role="group" aria-label={label} style={styles.row}>
      <Words as="heading" tabular tone={hasToWait ? 'warning' : 'text'} style={styles.time}>
        {clockOf(arrival_dt) + (hasToWait ? ' ⏳' : '')}
      </Words>
      <Stack gap={2} style={[styles.middle, { flexBasis }]}>
        <Words as="strong">{label}</Words>
        <Words as="small" tone="muted" tabular>
          {facts.join(' · ')}
        </Words>
        <OpenHours control={control} />
        {pauses.length > 0 && (
          <Words as="small" tabular>
            {pauses.join(' · ')}
          </Words>
        )}
      </Stack>
      <Stack gap={2} style={styles.end}>
        <Words as="heading" tabular tone={margin_s === null ? 'muted' : toneOfMargin(margin_s)}>
          {signedDur(margin_s)}
        </Words>
        {weather && <WeatherThere weather={weather} />}
      </Stack>
    </Row>
  );
}

/**
 * Indexed by wind_rel, so a new wind relation needs an entry here as well as a text in
 * WeatherThere.
 */
const windTones = { headwind: 'alert', tailwind: 'success', crosswind: 'warning' } as const;

function WeatherThere({ weather }: { weather: ControlWeather }) {
  const { is_dark, temp_c } = weather;
  // A null temperature stands for a missing forecast as a whole, so neither wind nor rain is
  // shown. Day or night doesn't depend on the forecast and still appears.
  if (temp_c === null) {
    return (
      <Words as="small" tone="muted">
        {(is_dark ? '🌙 ' : '☀️ ') + either('no forecast', 'pas de prévision')}
      </Words>
    );
  }
  const { wind_rel, rain_mm } = weather;
  const wind = {
    headwind: either('Headwind', 'Vent de face'),
    tailwind: either('Tailwind', 'Vent de dos'),
    crosswind: either('Crosswind', 'Vent de côté'),
  }[wind_rel];
  // Rain below LEAST_RAIN_MM is left out, the same limit at which weatherFacts says "no rain", so
  // the two texts don't contradict each other.
  return (
    <>
      <Words as="small" tabular>
        {`${is_dark ? '🌙' : '☀️'} ${wholeNumber(temp_c)}°${rain_mm >= LEAST_RAIN_MM ? ` · ${plainNumber(rain_mm, 1)} mm` : ''}`}
      </Words>
      <Words as="small" tone={windTones[wind_rel]}>
        {wind}
      </Words>
    </>
  );
}

/** From the opening to the closing time, with a dot where the rider arrives. */
function OpenHours({ control: { opens_dt, cutoff_dt, arrival_dt, margin_s } }: { control: TimelineControl }) {
  const colors = useColors();
  // Without a closing time nothing is drawn, even if an opening time is known.
  if (!cutoff_dt) return null;
  const closes = clockBeside(cutoff_dt, arrival_dt);
  // A bar needs both ends, so a control with only a closing time gets a line of text instead.
  if (!opens_dt) {
    return (
      <Words as="small" tone="muted" tabular>
        {either(`closes ${closes}`, `fermeture ${closes}`)}
      </Words>
    );
  }
  // The share of the opening hours that has passed on arrival. Open from 10:00 to 14:00 with an
  // arrival at 11:00, that is 3600 / 14400 = 0.25, so the dot sits at 25%. The clamp keeps the dot
  // on the bar: an arrival before the opening stays at 0, one after closing at 1.
  const part = clamp(secondsBetween(opens_dt, arrival_dt) / secondsBetween(opens_dt, cutoff_dt), 0, 1);
  // The dot takes its colour from the margin, with null treated like a margin of 0.
  return (
    <Row wrap={false} gap={8}>
      <Words as="small" tone="muted" tabular>
        {clockBeside(opens_dt, arrival_dt)}
      </Words>
      <View style={[styles.hours, { backgroundColor: colors.border }]}>
        <View
          style={[
            styles.arrival,
            { left: `${part * 100}%`, backgroundColor: signals[signalOfMargin(margin_s ?? 0)] },
          ]}
        />
      </View>
      <Words as="small" tone="muted" tabular>
        {closes}
      </Words>
    </Row>
  );
}

/**
 * Diameter of the arrival dot. The bar is 4 high, so a top of 2 - 5 = -3 centres the dot on it,
 * and the left margin of -5 puts its middle, not its edge, at the percentage. At 0% and 100% half
 * of the dot therefore hangs over the end. The 2 in the style is half the bar's height and has to
 * change with it.
 */
const DOT = 10;

const styles = StyleSheet.create({
  line: { height: 1 },
  row: { alignItems: 'flex-start' },
  time: { minWidth: 48, lineHeight: 20 },
  middle: { flex: 1 },
  end: { alignItems: 'flex-end', minWidth: 84 },
  hours: { flex: 1, maxWidth: 160, height: 4, borderRadius: cornerRadius.small },
  arrival: {
    position: 'absolute',
    top: 2 - DOT / 2,
    width: DOT,
    height: DOT,
    marginLeft: -DOT / 2,
    borderRadius: DOT / 2,
  },
});
