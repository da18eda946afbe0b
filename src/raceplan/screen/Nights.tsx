import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { plainNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { shownOnTheWall } from '../engine/clockChange.ts';
import type { DayLeg } from '../engine/days.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { SleepWindow } from '../engine/nightSleep.ts';
import { clockOf, fmtClockDay } from './planFigures.ts';
import type { Planner } from './planner.ts';
import { lengthS, type Pause, restsOf } from './timetable.ts';

interface NightsProps {
  planner: Planner;
}

/** Who sleeps in the dark may still lie there for the rest of the time after sunrise. */
const LEAST_DARK = 0.8;

/** The days that the rests cut the ride into; nothing for a ride without a night. */
export function DaysAndNights({ planner }: NightsProps) {
  const days = useStore(planner, ({ plan }) => plan?.days);
  if (!days) return null;
  return (
    <Section title={either('Days & nights', 'Jours et nuits')}>
      {days.days.map((day) => (
        <Words key={day.day} tabular>
          {dayText(day)}
        </Words>
      ))}
      {days.lines.map((line) => (
        <Words key={line} tone={days.warnings.includes(line) ? 'alert' : 'muted'}>
          {line.trim()}
        </Words>
      ))}
    </Section>
  );
}

function dayText({ day, from_km, to_km, km, start, end }: DayLeg): string {
  const [from, to, length] = [from_km, to_km, km].map((value) => plainNumber(value, 1));
  const times = [start, end].map((time) => fmtClockDay(time)).join(' → ');
  return `${either('Day', 'Jour')} ${day}${either(': ', ' : ')}km ${from} → ${to} (${length} km), ${times}`;
}

/** Where the rider sleeps and why there; what the engine would say to one who has other plans. */
export function SleepPlan({ planner }: NightsProps) {
  const plan = useStore(planner, (state) => state.plan);
  const hasOwnHours = useStore(planner, ({ answers }) => answers.noRideOn);
  if (!plan) return null;
  const { timeline, sleepPlan, dark } = plan;
  if (timeline.sleep_time_s > 0 && !hasOwnHours) {
    return (
      <Section title={either('Sleep plan', 'Plan de sommeil')}>
        {restsOf(timeline).map((rest) => (
          <Words key={rest.start} tabular>
            {sleepText(rest)}
          </Words>
        ))}
        <Words as="small" tone="muted">
          {dark.asleepS >= LEAST_DARK * timeline.sleep_time_s
            ? either(
                'In the dark, as near to the hardest hours for riding as the ride and its time limits allow.',
                'Dans le noir, aussi près des heures les plus dures pour rouler que l’itinéraire et ses délais le permettent.',
              )
            : either(
                'As near to the night as the length of this ride and its time limits allow.',
                'Aussi près de la nuit que la longueur de l’itinéraire et ses délais le permettent.',
              )}
        </Words>
      </Section>
    );
  }
  const windows = shownOnTheWall(sleepPlan?.windows ?? [], plan.clock.change).filter(
    ({ cutoff_ok }) => cutoff_ok,
  );
  if (!windows.length || !timeline.sleep_suggested_s) return null;
  return (
    <Section
      title={
        hasOwnHours
          ? either(
              'What the body clock would suggest (you set your own hours)',
              'Ce que proposerait l’horloge interne (vous avez fixé vos heures)',
            )
          : either('If you want to sleep', 'Si vous voulez dormir')
      }
    >
      {windows.map((window) => (
        <Words key={window.night}>{windowText(window)}</Words>
      ))}
      <Words as="small" tone="muted">
        {either(
          'Suggestion only — placed in the hours worst for riding (darkest, coldest, body-clock low).',
          'Simple proposition, placée aux heures les plus dures pour rouler (noir, froid, creux de l’horloge interne).',
        )}
      </Words>
    </Section>
  );
}

const sleepText = (rest: Pause): string =>
  [
    `🌙 ${fmtClockDay(rest.start)}–${clockOf(rest.end)} (${fmtDur(lengthS(rest))})`,
    `km ${plainNumber(rest.km, 1)}`,
    ...(rest.place ? [rest.place] : []),
  ].join(' · ');

function windowText({ start_dt, end_local, duration_s, km, near_control, reason }: SleepWindow): string {
  const near = either(`near km ${written(km)}`, `vers le km ${written(km)}`);
  const place = near_control ? `${near} (${near_control})` : near;
  return `🌙 ${fmtClockDay(start_dt)}–${end_local} (${fmtDur(duration_s)}) · ${place} — ${reason}`;
}
