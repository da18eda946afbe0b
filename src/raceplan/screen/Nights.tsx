/*
 * Renders two cards of a ride plan: the days into which it falls, and the sleep in between. Both
 * read the planner's store and return null when the part of the plan they need is absent, so a
 * parent can mount them without asking first. The sleep card chooses between the rests already in
 * the timeline and the engine's suggestions. Small text helpers turn one day, one rest or one
 * suggested window into a line.
 */
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { plainNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { DayLeg } from '../engine/days.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { SleepWindow } from '../engine/nightSleep.ts';
import { clockOf, fmtClockDay } from './planFigures.ts';
import type { PlannerProps } from './planner.ts';
import { lengthS, type Pause, restsOf } from './timetable.ts';

/** The days into which the rests divide the ride. Shows nothing for a ride without a night. */
export function DaysAndNights({ planner }: PlannerProps) {
  // Undefined both while there is no plan and when the plan has no days; either way the card
  // disappears, heading included.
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

/**
 * The length comes from the leg's own km field, not from subtracting the two ends shown.
 */
function dayText({ day, from_km, to_km, km, start, end }: DayLeg): string {
  const [from, to, length] = [from_km, to_km, km].map((value) => plainNumber(value, 1));
  const times = [start, end].map((time) => fmtClockDay(time)).join(' → ');
  return `${either('Day', 'Jour')} ${day}${either(': ', ' : ')}km ${from} → ${to} (${length} km), ${times}`;
}

/** Where the rider sleeps, and why there. A rider with other plans sees what the engine would suggest. */
export function SleepPlan({ planner }: PlannerProps) {
  const plan = useStore(planner, (state) => state.plan);
  // Truthy once the rider has set hours without riding; the engine's sleep is then shown as advice
  // under another title.
  const hasOwnHours = useStore(planner, ({ answers }) => answers.noRideOn);
  if (!plan) return null;
  const { timeline, suggestedSleep } = plan;
  // Planned rests win only if the timeline holds sleep and the rider set no hours. With
  // sleep_time_s at 0, or with own hours, control falls through to the suggestions below.
  if (timeline.sleep_time_s > 0 && !hasOwnHours) {
    return (
      <Section title={either('Sleep plan', 'Plan de sommeil')}>
        {restsOf(timeline).map((rest) => (
          <Words key={rest.start} tabular>
            {sleepText(rest)}
          </Words>
        ))}
        <Words as="small" tone="muted">
          {either(
            'Chosen to spare you the sleepiest hours on the bike, as far as the time limits allow.',
            'Choisi pour vous éviter de rouler quand vous avez le plus sommeil, autant que les délais le permettent.',
          )}
        </Words>
      </Section>
    );
  }
  // A missing suggestion counts as an empty list. Windows that fail cutoff_ok are dropped, and if
  // none remain there is no card, not an empty one.
  const windows = (suggestedSleep?.windows ?? []).filter(({ cutoff_ok }) => cutoff_ok);
  if (!windows.length) return null;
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
          'Suggestion only — where it would spare you the sleepiest hours on the bike.',
          'Simple proposition, pour vous éviter de rouler quand vous auriez le plus sommeil.',
        )}
      </Words>
    </Section>
  );
}

/**
 * The place is spread in as an optional part, so a rest without one gives two parts and no
 * dangling separator.
 */
const sleepText = (rest: Pause): string =>
  [
    `🌙 ${fmtClockDay(rest.start)}–${clockOf(rest.end)} (${fmtDur(lengthS(rest))})`,
    `km ${plainNumber(rest.km, 1)}`,
    ...(rest.place ? [rest.place] : []),
  ].join(' · ');

/**
 * Here the end arrives as finished text and is printed as it is, while the start still needs
 * formatting.
 */
function windowText({ start_dt, end_local, duration_s, km, near_control, reason }: SleepWindow): string {
  const near = either(`near km ${written(km)}`, `vers le km ${written(km)}`);
  const place = near_control ? `${near} (${near_control})` : near;
  return `🌙 ${fmtClockDay(start_dt)}–${end_local} (${fmtDur(duration_s)}) · ${place} — ${reason}`;
}
