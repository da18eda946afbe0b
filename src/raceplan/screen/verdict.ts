/*
 * Puts into words how a ride compares with its time limits. One sentence takes the last control's
 * margin as that of the finish; a second, which may be empty, is about the controls before it.
 * Margins are in seconds and negative when the rider is late.
 */
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { fmtClockDay } from './planFigures.ts';

/**
 * A margin of null counts as in time, and so does exactly 0.
 */
export const isOverLimit = ({ worst_margin_s }: RideTimeline): boolean => (worst_margin_s ?? 0) < 0;

/** When the rider arrives, and how that compares with the time limit. */
export function finishText({ finish_eta_dt, controls }: RideTimeline): string {
  const finish = fmtClockDay(finish_eta_dt);
  const marginS = controls.at(-1)?.margin_s ?? null;
  // Has no sign, because the wording tells early from late: -3900 s becomes "1h 5m OVER".
  const size = fmtDur(Math.abs(marginS ?? 0));
  const limit =
    marginS === null
      ? '.'
      : marginS >= 0
        ? either(` — about ${size} inside the limit.`, `, environ ${size} avant la limite.`)
        : either(` — about ${size} OVER the limit.`, `, environ ${size} APRÈS la limite.`);
  return either(`You'd finish ~${finish}${limit}`, `Arrivée prévue ~${finish}${limit}`);
}

/** The control with the least time in hand, or the missed ones; "" if the text about the finish already says it. */
export function tightestText({
  worst_margin_s: marginS,
  worst_margin_control: control,
  controls,
}: RideTimeline): string {
  // The last control is left out because the text about the finish covers it. A null margin isn't
  // a miss.
  const missed = controls.slice(0, -1).filter(({ margin_s }) => (margin_s ?? 0) < 0);
  if (missed.length > 1) {
    const count = counted(missed.length, 'control', 'contrôle');
    return either(`Too late at ${count} on the way.`, `Hors délai à ${count} en route.`);
  }
  // Compares margins, not names: with 90 and 45 min in hand, the worst is the finish's own 45, so
  // there is nothing to add.
  if (marginS === null || !control || marginS === controls.at(-1)?.margin_s) return '';
  const size = fmtDur(Math.abs(marginS));
  return marginS >= 0
    ? either(`Tightest: ${control}, ${size} spare.`, `Le plus juste : ${control}, ${size} de marge.`)
    : either(`Too late at ${control}: ${size}.`, `Hors délai à ${control} : ${size}.`);
}

/**
 * Without the filter, an empty second sentence would leave a space at the end.
 */
export const verdictText = (timeline: RideTimeline): string =>
  [finishText(timeline), tightestText(timeline)].filter(Boolean).join(' ');
