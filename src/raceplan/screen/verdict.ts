import { either } from '../../base/language.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { fmtClockDay } from './planFigures.ts';

export const isOverLimit = ({ worst_margin_s }: RideTimeline): boolean => (worst_margin_s ?? 0) < 0;

/** When the rider arrives, and how that stands to the limit there. */
export function finishText({ finish_eta_dt, controls }: RideTimeline): string {
  const finish = fmtClockDay(finish_eta_dt);
  const marginS = controls.at(-1)?.margin_s ?? null;
  const size = fmtDur(Math.abs(marginS ?? 0));
  const limit =
    marginS === null
      ? '.'
      : marginS >= 0
        ? either(` — about ${size} inside the limit.`, `, environ ${size} avant la limite.`)
        : either(` — about ${size} OVER the limit.`, `, environ ${size} APRÈS la limite.`);
  return either(`You'd finish ~${finish}${limit}`, `Arrivée prévue ~${finish}${limit}`);
}

/** The control with the least time in hand; "" without closing times, and where the finish says it already. */
export function tightestText(timeline: RideTimeline): string {
  const { worst_margin_s: marginS, worst_margin_control: control } = timeline;
  if (marginS === null || !control || marginS === timeline.controls.at(-1)?.margin_s) return '';
  const size = fmtDur(Math.abs(marginS));
  return marginS >= 0
    ? either(`Tightest: ${control}, ${size} spare.`, `Le plus juste : ${control}, ${size} de marge.`)
    : either(`Tightest: ${control}, ${size} short.`, `Le plus juste : ${control}, ${size} de retard.`);
}

export const verdictText = (timeline: RideTimeline): string =>
  [finishText(timeline), tightestText(timeline)].filter(Boolean).join(' ');
