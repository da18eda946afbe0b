import { type FitMessageReaders, numberAt, type Plan, readDefinition } from './fitDefinitions.ts';

/** One message or definition in a FIT file. */
export interface Frame {
  /** The byte after the header byte. */
  start: number;
  end: number;
  localType: number;
  plan: Plan;
  isDefinition: boolean;
  /** FIT seconds; NaN for a message without a time. */
  time: number;
}

/** The definition that a message's header refers to; null for the header of a definition. */
export function localTypeOf(header: number): number | null {
  if (header >= 0x80) return (header >> 5) & 3;
  return header & 0x40 ? null : header & 15;
}

/** The message or definition at `at`, by the file's own definitions; null if none fits. */
export function frameAt(
  view: DataView,
  at: number,
  plans: readonly (Plan | undefined)[],
  readers: FitMessageReaders,
  clock: number,
): Frame | null {
  const header = view.getUint8(at);
  const start = at + 1;
  const localType = localTypeOf(header);
  if (localType === null) {
    const found = readDefinition(view, start, (header & 0x20) !== 0, readers);
    if (!found) return null;
    return { start, localType: header & 15, isDefinition: true, time: Number.NaN, ...found };
  }
  const plan = plans[localType];
  if (!plan) return null;
  const end = start + plan.size;
  let time = end > view.byteLength ? Number.NaN : numberAt(view, plan, start, plan.time);
  // The time in short form.
  if (header >= 0x80 && Number.isNaN(time)) {
    time = clock - (clock % 32) + (header & 31);
    if (time < clock) time += 32;
  }
  return { start, end, localType, plan, isDefinition: false, time };
}

const RECORD = 20;
/**
 * Fields for the distance so far, in centimetres, and for the position, in semicircles, which are about a centimetre
 * long.
 */
const [DISTANCE, PLACE] = [[5], [0, 1]];

/** This many messages in a row that follow on from each other are no coincidence. */
const RUN = 5;
/** How many messages are searched for them. */
const MOST_READ = 100;
const MINUTE_S = 60;
/** On an expedition, a device may record one place an hour. */
const LONGEST_STEP_S = 3 * 3600;
/** Centimetres. A record can be this far from the one before it, plus this much for each second. */
const HUNDRED_METRES = 10_000;
const FASTEST = 5000;

/**
 * Follows the recording through a damaged file. Where a device lost power or its memory failed, the file has zeros or
 * the bytes of another recording, which may look like messages too. A record belongs to the recording if it continues
 * the record before it. There are two ways:
 *
 * - The time continues, and so does the distance or the position. The distance may start again with the next sport, and
 * the device may wake up elsewhere.
 * - The time leaps, as when the clock is set, and the distance stays as it was. This counts only if nothing is damaged
 * in between.
 */
export function followRecording(
  view: DataView,
  limit: number,
  plans: readonly (Plan | undefined)[],
  readers: FitMessageReaders,
) {
  let first = Number.NaN;
  let last: Frame | undefined;

  /** Only records have their time in short form. Other bytes may look like that. */
  const messageAt = (at: number, known: readonly (Plan | undefined)[], clock: number) => {
    const frame = frameAt(view, at, known, readers, clock);
    return view.getUint8(at) < 0x80 || frame?.plan.global === RECORD ? frame : null;
  };

  const isTimed = ({ plan, time }: Frame) => plan.reader && !Number.isNaN(time);

  const fieldValue = ({ plan, start }: Frame, field: number) =>
    numberAt(view, plan, start, plan.places.get(field));

  function continues(frame: Frame, before: Frame | undefined, mayLeap: boolean): boolean {
    if (!before) return true;
    const seconds = frame.time - before.time;
    // Laps and the like may come at the end, with their original times.
    if (frame.plan.global !== RECORD) return frame.time >= first - MINUTE_S && seconds <= LONGEST_STEP_S;
    const isStep = seconds >= 0 && seconds <= LONGEST_STEP_S;
    const reach = HUNDRED_METRES + (isStep ? seconds * FASTEST : 0);
    const isNear = (field: number) => Math.abs(fieldValue(frame, field) - fieldValue(before, field)) <= reach;
    const isKnown = (fields: number[]) => !fields.some((field) => Number.isNaN(fieldValue(before, field)));
    /** Whether the distance and the position are near the last ones, as far as those are known. */
    const near = [DISTANCE, PLACE].filter(isKnown).map((fields) => fields.every(isNear));
    if (isStep) return !near.length || near.includes(true);
    return mayLeap && near[0] !== false;
  }

  /** Counts the timed messages from here on that continue each other, at most `RUN`. `isBroken`: the next one doesn't. */
  function lookAhead(from: number, mayLeap: boolean): { count: number; isBroken: boolean } {
    const known = plans.slice();
    let before = last;
    let count = 0;
    let at = from;
    for (let read = 0; at < limit && count < RUN && read < MOST_READ; read++) {
      const frame = messageAt(at, known, before?.time ?? 0);
      if (!frame) return { count, isBroken: true };
      at = frame.end;
      if (frame.isDefinition) known[frame.localType] = frame.plan;
      if (!isTimed(frame) || at > limit) continue;
      if (!continues(frame, before, mayLeap)) return { count, isBroken: true };
      count++;
      if (frame.plan.global === RECORD) before = frame;
    }
    return { count, isBroken: false };
  }

  return {
    /** Whether a message belongs to the recording. */
    includes(frame: Frame): boolean {
      if (frame.plan.global !== RECORD || !isTimed(frame)) {
        const { count, isBroken } = lookAhead(frame.start - 1, true);
        return !isBroken || count > 0;
      }
      // A leap counts only if the next message continues from it: other bytes may have filled up the record.
      if (!continues(frame, last, false) && lookAhead(frame.start - 1, true).count < 2) return false;
      first = last ? Math.min(first, frame.time) : frame.time;
      last = frame;
      return true;
    },
    /** Where the recording continues after a damaged place; -1 if it never does. */
    next(from: number): number {
      for (let at = from + 1; at < limit; at++) {
        const frame = messageAt(at, plans, 0);
        if (!frame || !(frame.isDefinition || isTimed(frame))) continue;
        const { count, isBroken } = lookAhead(at, false);
        if (!isBroken && count > 1) return at;
      }
      return -1;
    },
  };
}
