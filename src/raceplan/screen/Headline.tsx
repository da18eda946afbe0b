/*
 * Sums up the plan: the finish with its verdict, the main durations, then warnings and a line
 * about the speed. The figures come ready from the timeline, and the helpers below only put them
 * into words. Whether the rider has entered a speed decides between two texts: an amber note about
 * the cautious default, or a closing sentence on how that speed was used. Without a plan nothing
 * is drawn.
 */
import { StyleSheet } from 'react-native';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { clockChangeText, otherClockText } from '../clocksOfRide.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { RideTimeline, TimelineControl } from '../engine/timeline.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { hasOwnSpeed } from './answers.ts';
import { fmtClockDay } from './planFigures.ts';
import type { PlannerProps } from './planner.ts';
import { SignalNote, toneOfMargin } from './signals.tsx';
import { finishText, isOverLimit, tightestText } from './verdict.ts';

/** When the rider arrives, and whether that is in time. */
export function Headline({ planner }: PlannerProps) {
  const plan = useStore(planner, (state) => state.plan);
  const answers = useStore(planner, (state) => state.answers);
  const colors = useColors();
  // Stays after the hooks, which have to run on every render, with or without a plan.
  if (!plan) return null;
  const { timeline } = plan;
  const isOwnSpeed = hasOwnSpeed(answers);
  // Controls that the timeline marks as missed because of the planned sleep. They share one red
  // note instead of getting one each.
  const missed = timeline.controls.filter(({ missed_for_sleep }) => missed_for_sleep);
  // An entry with nothing to say is skipped when drawn. The text itself is the React key, so no
  // two notes may read the same.
  const notes = [
    otherClockText(plan.request, timeline.start_dt ?? ''),
    clockChangeText(timeline),
    noHeightsText(timeline),
  ];
  // Moving, stops and elapsed time are shown even at 0, but sleep only above 0. The worst margin
  // can be null: its figure is then left out, and the text beside the verdict takes the tone of a
  // margin of 0.
  const { moving_time_s, stop_time_s, sleep_time_s, elapsed_time_s, worst_margin_s: worstS } = timeline;
  return (
    <Section>
      <Stack gap={2}>
        <Words as="caption" tone="muted">
          {either('FINISH', 'ARRIVÉE')}
        </Words>
        <Words as="figure" style={styles.finish}>
          {fmtClockDay(timeline.finish_eta_dt)}
        </Words>
        <Words as="strong" live tone={isOverLimit(timeline) ? 'alert' : 'success'}>
          {finishText(timeline)}{' '}
          <Words as="strong" tone={toneOfMargin(worstS ?? 0)}>
            {tightestText(timeline)}
          </Words>
        </Words>
      </Stack>
      <Row>
        <Stat label={either('MOVING', 'EN SELLE')} value={fmtDur(moving_time_s)} />
        <Stat label={either('STOPS', 'PAUSES')} value={fmtDur(stop_time_s)} />
        {sleep_time_s > 0 && <Stat label={either('SLEEP', 'SOMMEIL')} value={fmtDur(sleep_time_s)} />}
        <Stat label={either('ELAPSED', 'TOTAL')} value={fmtDur(elapsed_time_s)} />
        {plan.darkS > 0 && <Stat label={either('IN THE DARK', 'DE NUIT')} value={fmtDur(plan.darkS)} />}
        {worstS !== null && (
          <Row wrap={false} style={{ flexGrow: 1, minWidth: 134 }}>
            <Stat
              label={either('TIGHTEST MARGIN', 'MARGE MINIMALE')}
              value={fmtDur(worstS)}
              color={worstS < 0 ? colors.error : colors.success}
            />
          </Row>
        )}
      </Row>
      {!isOwnSpeed && (
        <SignalNote signal="amber">
          {either(
            '⚠ Planned with a cautious 22 km/h on the flat, not with your own speed. Set it under “Edit answers” for your real finish time.',
            '⚠ Calculé avec 22 km/h sur le plat, une vitesse prudente et non la vôtre. Indiquez-la sous « Modifier les réponses » pour votre vraie heure d’arrivée.',
          )}
        </SignalNote>
      )}
      {missed.length > 0 && <SignalNote signal="red">{missedText(missed, timeline)}</SignalNote>}
      {notes.map(
        (note) =>
          note && (
            <SignalNote key={note} signal="amber">
              {note}
            </SignalNote>
          ),
      )}
      {isOwnSpeed && <Words tone="muted">{speedText(timeline, answers)}</Words>}
    </Section>
  );
}

const styles = StyleSheet.create({ finish: { fontSize: 34 } });

/** No road is level for hours, so a long route without ascent comes from a file without heights. */
const noHeightsText = ({ total_ascent_m, distance_km }: RideTimeline): string | null =>
  total_ascent_m > 0 || distance_km < 50
    ? null
    : either(
        "⚠ This route's file has no heights, so climbs don't slow you down here.",
        '⚠ Ce fichier ne donne pas les altitudes : les montées ne vous ralentissent pas dans ce plan.',
      );

/**
 * A negative margin means arriving too late. The sentence already says so, and the sign is
 * dropped: -1500 seconds is written as a length of 25 minutes. A null margin counts as 0.
 */
function missedText(missed: readonly TimelineControl[], { sleep_time_s }: RideTimeline): string {
  const names = missed
    .map(({ label, margin_s }) => `${label} (${fmtDur(Math.abs(margin_s ?? 0))})`)
    .join(', ');
  // The sleep of the whole ride, not just the part before the missed controls.
  const sleep = fmtDur(sleep_time_s);
  return either(
    `⚠ There is no time for ${sleep} of sleep: you'd arrive too late at ${names}.`,
    `⚠ Vous n’avez pas le temps de dormir ${sleep} : vous arriveriez trop tard à ${names}.`,
  );
}

/**
 * Only fits a rider who has entered a speed, since it says "your"; the caller checks that first.
 * The parts bring their own spaces and commas and are joined without a separator, so a part that
 * doesn't apply can be an empty text. With 25 km/h, a personal model, 800 m of ascent and no
 * alertness, it reads "Speed: your 25 km/h on the flat (from one activity), less on climbs."
 */
function speedText(timeline: RideTimeline, { baseSpeed }: RacePlanUi): string {
  const { model_source, total_ascent_m, alertness } = timeline;
  return [
    either(`Speed: your ${baseSpeed} km/h on the flat`, `Vitesse : vos ${baseSpeed} km/h sur le plat`),
    model_source === 'personal' ? either(' (from one activity)', ' (d’après une activité)') : '',
    total_ascent_m > 0 ? either(', less on climbs', ', moins en montée') : '',
    alertness ? either(', less when tired', ', moins avec la fatigue') : '',
    '.',
  ].join('');
}
