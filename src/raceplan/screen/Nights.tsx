import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { wholeNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { DayLeg } from '../engine/days.ts';
import type { SleepWindow } from '../engine/nightSleep.ts';
import { fmtClockDay } from './planFigures.ts';
import type { Planner } from './planner.ts';
import { signals } from './signals.tsx';

interface NightsProps {
  planner: Planner;
}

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
        <Words key={line} tone="muted" style={days.warnings.includes(line) && { color: signals.red }}>
          {line.trim()}
        </Words>
      ))}
    </Section>
  );
}

function dayText({ day, from_km, to_km, km, start, end }: DayLeg): string {
  const [from, to, length] = [from_km, to_km, km].map(wholeNumber);
  const times = [start, end].map((time) => fmtClockDay(time)).join(' → ');
  return `${either('Day', 'Jour')} ${day}${either(': ', ' : ')}km ${from} → ${to} (${length} km), ${times}`;
}

/** Where the engine would have the rider sleep. */
export function SleepWindows({ planner }: NightsProps) {
  const sleepPlan = useStore(planner, ({ plan }) => plan?.sleepPlan);
  const hasOwnHours = useStore(planner, ({ answers }) => answers.noRideOn);
  if (!sleepPlan?.windows.length) return null;
  return (
    <Section
      title={
        hasOwnHours
          ? either(
              'What the body clock would suggest (you set your own hours)',
              "Ce que proposerait l'horloge du corps (vous avez fixé vos heures)",
            )
          : either('Sleep plan', 'Plan de sommeil')
      }
    >
      {sleepPlan.windows.map((window) => (
        <Words key={window.night} style={!window.cutoff_ok && { color: signals.red }}>
          {windowText(window)}
        </Words>
      ))}
      <Words as="small" tone="muted">
        {either(
          'Suggestion only — placed in the hours worst for riding (darkest, coldest, body-clock low).',
          "Simple proposition, placée aux heures les plus dures pour rouler (noir, froid, creux de l'horloge du corps).",
        )}
      </Words>
    </Section>
  );
}

function windowText(window: SleepWindow): string {
  const { night, start_local, end_local, duration_s, km, near_control, reason, temp_c, cutoff_ok } = window;
  const hours = written(duration_s / 3600, 1);
  const when = either(
    `Night ${night}: sleep ${start_local}–${end_local} (~${hours}h) near km ${km}`,
    `Nuit ${night} : dormir ${start_local}–${end_local} (~${hours}h) vers le km ${km}`,
  );
  const place = near_control ? ` (${near_control})` : '';
  const cold = temp_c === null ? '' : `, ${wholeNumber(temp_c)}°C`;
  const tight = cutoff_ok ? '' : either('  ⚠ tightens a cutoff', '  ⚠ réduit une marge');
  return `${when}${place} — ${reason}${cold}${tight}`;
}
