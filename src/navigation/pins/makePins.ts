import { distanceM, type PlaneLine } from '../planeLine.ts';
import type { PinAnalysis, PinEvent } from './analyzePins.ts';
import { pinName, watchPinName } from './pinNames.ts';
import { WEIGHT } from './pinWords.ts';
import { createPointGrid } from './pointGrid.ts';
import { STEP_M } from './routeLine.ts';

export type PinTarget = 'ambit' | 'etrex';

export interface RoutePin {
  /** "merged" for several that were too close together. */
  kind: 'start' | 'turn' | 'decision' | 'ok' | 'end' | 'merged';
  name: string;
  /** Metres from the route's start. */
  along: number;
  lat: number;
  lon: number;
  /** If there isn't room for all pins, those with the lowest weight are left out. */
  weight: number;
}

/** A pin before it has its name. */
interface Mark {
  kind: RoutePin['kind'];
  words: string[];
  /** The index of its resampled point. */
  at: number;
  /** The metres in its name; null for the route's ends. */
  labelM: number | null;
  weight: number;
}

/** A decision is announced this many points ahead, or fewer if other pins are there. */
const AHEAD_POINTS = 4;
const PIN_SPACING_M = 8;
/** An "OK" pin confirms the way if no other pin follows for this long. */
const OK_MIN_GAP_M = 150;
const OK_AFTER_M = 100;
/** Pins closer together than this are merged. */
const MERGE_M = 30;
/** The weight of pins that always stay. */
export const ENDS = Number.POSITIVE_INFINITY;
/** A route that ends this close to its start needs no pin for its end. */
const LOOP_M = 1;

/** Only a watch gets pins at the route's ends, and names that are short enough for it. */
export function makePins(analysis: PinAnalysis, target: PinTarget, okPins = true): RoutePin[] {
  const { res, al, ll } = analysis;
  const marks = [
    ...eventMarks(analysis),
    ...(okPins ? okMarks(analysis) : []),
    ...(target === 'ambit' ? endMarks(res) : []),
  ].sort((a, b) => a.at - b.at || ORDER[a.kind] - ORDER[b.kind]);
  const nameOf = target === 'ambit' ? watchPinName : pinName;
  return merged(marks, al).map(({ kind, words, at, labelM, weight }) => ({
    ...ll(res.x[at]!, res.y[at]!),
    kind,
    name: nameOf(words, labelM),
    along: al[at]!,
    weight,
  }));
}

/** The pins with the highest weight, in the order of the route. */
export const heaviest = (pins: readonly RoutePin[], most: number): RoutePin[] =>
  pins
    .toSorted((a, b) => b.weight - a.weight)
    .slice(0, most)
    .sort((a, b) => a.along - b.along);

/** The order of pins in the same place. */
const ORDER: Record<Mark['kind'], number> = { start: 0, turn: 1, decision: 2, ok: 2, merged: 2, end: 3 };

function eventMarks({ events, res, al }: PinAnalysis): Mark[] {
  const marks: Mark[] = [];
  const taken = createPointGrid(PIN_SPACING_M);
  const isTaken = (at: number) =>
    taken.some(
      res.x[at]!,
      res.y[at]!,
      PIN_SPACING_M,
      (other) => distanceM(res, at, marks[other]!.at) < PIN_SPACING_M,
    );
  // Pins that can't move get their place before those that are announced ahead.
  const [there, ahead] = [events.filter(isTurn), events.filter((event) => !isTurn(event))];
  for (const event of [...there, ...ahead]) {
    const { idx, word, weight } = event;
    let at = isTurn(event) ? idx : Math.max(0, idx - AHEAD_POINTS);
    while (at < idx && isTaken(at)) at++;
    taken.add(marks.length, res.x[at]!, res.y[at]!);
    marks.push({ kind: isTurn(event) ? 'turn' : 'decision', words: [word], at, labelM: al[idx]!, weight });
  }
  return marks;
}

const isTurn = ({ kind }: PinEvent): boolean => kind === 'turn';

const okMarks = ({ events, al }: PinAnalysis): Mark[] =>
  events.flatMap(({ idx }, i) => {
    const next = events[i + 1];
    const gapM = (next ? al[next.idx]! : al.at(-1)!) - al[idx]!;
    const at = idx + OK_AFTER_M / STEP_M;
    return gapM < OK_MIN_GAP_M
      ? []
      : [{ kind: 'ok' as const, words: ['OK'], at, labelM: al[at]!, weight: WEIGHT.ok }];
  });

function endMarks(line: PlaneLine): Mark[] {
  const last = line.x.length - 1;
  const isLoop = distanceM(line, 0, last) <= LOOP_M;
  const start: Mark = { kind: 'start', words: ['Start'], at: 0, labelM: null, weight: ENDS };
  return isLoop ? [start] : [start, { kind: 'end', words: ['End'], at: last, labelM: null, weight: ENDS }];
}

/** Merges pins that are close to the first one of their group, which keeps its place. */
function merged(marks: readonly Mark[], al: Float64Array): Mark[] {
  const kept: Mark[] = [];
  for (const mark of marks) {
    const last = kept.at(-1);
    const isClose = last && al[mark.at]! - al[last.at]! < MERGE_M && mark.kind !== 'end';
    if (!isClose) kept.push(mark);
    else if (mark.kind === 'ok') continue;
    else if (last.kind === 'ok') kept[kept.length - 1] = mark;
    else {
      last.words.push(...mark.words);
      last.weight = Math.max(last.weight, mark.weight);
      if (last.kind !== 'start') last.kind = 'merged';
    }
  }
  return kept;
}
