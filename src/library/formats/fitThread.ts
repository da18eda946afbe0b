import { type FitMessageReaders, numberAt, type Plan, readDefinition } from './fitDefinitions.ts';

/** One message or definition of a FIT file. */
export interface Frame {
  /** After the header byte. */
  start: number;
  end: number;
  localType: number;
  plan: Plan;
  isDefinition: boolean;
  /** FIT seconds; NaN for a message that tells none. */
  time: number;
}

/** Which definition a message's header names; none for the header of a definition. */
export function localTypeOf(header: number): number | null {
  if (header >= 0x80) return (header >> 5) & 3;
  return header & 0x40 ? null : header & 15;
}

/** What stands at a place by the file's own definitions; nothing where none fits. */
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

const MINUTE_S = 60;
const DAY_S = 86_400;
/** A pause may last for days. */
const LONGEST_PAUSE_S = 30 * DAY_S;
/** Time zones differ by quarters of an hour. */
const ZONE_S = 900;
/** Between two records. */
const CLOSE_S = 10;
/** On an expedition, a device may record one place an hour. */
const LONGEST_STEP_S = 3 * 3600;
/** So many timed messages that go on from each other don't come about by chance. */
const RUN = 5;
/** Fields that tell where the wearer is, in semicircles, which are as long as a centimetre, and in centimetres. */
const [LATITUDE, LONGITUDE, DISTANCE] = [0, 1, 5];
/** So many of the last steps, and ten metres more, are no leap. */
const STEPS = 4;
/** From one record to the next. */
const LONGEST_WAY = 20_000;
const TEN_METRES = 1000;
const KILOMETRE = 100_000;

/** Whether a clock tells these times one after the other, with one pause among them at most. */
function isTicking(times: readonly number[]): boolean {
  const steps = times.slice(1).map((time, i) => time - times[i]!);
  const pauses = steps.filter((step) => step > LONGEST_STEP_S);
  const isMoving = steps.length < RUN || steps.some((step) => step !== 0);
  return isMoving && steps.every((step) => step >= -MINUTE_S && step <= LONGEST_PAUSE_S) && pauses.length < 2;
}

/**
 * Follows a recording from message to message. Where a device lost its power or its memory failed, a file goes on with
 * zeros or with the bytes of an older one, which may read as messages too: their times don't go on from those before.
 */
export function followRecording(
  view: DataView,
  limit: number,
  plans: readonly (Plan | undefined)[],
  readers: FitMessageReaders,
) {
  let first = Number.NaN;
  let last: Frame | undefined;
  let lastBut1: Frame | undefined;
  let count = 0;
  /** Records in a row that tell the same second. */
  let still = 0;

  /** Laps and the like may be told at the end, with the times at which they were. */
  const isWithin = (time: number, before: number) =>
    time >= first - MINUTE_S && time <= before + LONGEST_PAUSE_S;

  /** The messages from a place on that are read and tell a time, as many as are needed to judge. */
  function ahead(from: number): { frames: Frame[]; isToEnd: boolean } {
    const frames: Frame[] = [];
    const known = plans.slice();
    let clock = last?.time ?? 0;
    let at = from;
    while (frames.length < RUN && at < limit) {
      const frame = frameAt(view, at, known, readers, clock);
      if (!frame || frame.end > limit) return { frames, isToEnd: false };
      if (frame.isDefinition) known[frame.localType] = frame.plan;
      if (!Number.isNaN(frame.time)) {
        clock = frame.time;
        if (frame.plan.reader) frames.push(frame);
      }
      at = frame.end;
    }
    return { frames, isToEnd: at === limit };
  }

  /** Whether the times go on from here as they did before. */
  function goesOn(frames: readonly Frame[]): boolean {
    const before = last?.time ?? frames[0]!.time;
    const records = frames.filter(({ plan }) => plan.global === RECORD);
    const end = records.at(-1)?.time ?? before;
    if (end - before > LONGEST_STEP_S && frames.length < RUN) return false;
    return (
      isTicking([before, ...records.map(({ time }) => time)]) &&
      records.every((record, i) => isSameWay(record, records[i - 1] ?? last)) &&
      frames.every(({ time }) => isWithin(time, end))
    );
  }

  /** Through a long pause the distance stays as it was, or begins anew: otherwise it is that of a newer file. */
  function isSameWay(record: Frame, before: Frame | undefined): boolean {
    if (!before || record.time - before.time <= LONGEST_STEP_S) return true;
    const [way, wayBefore] = [told(record, DISTANCE), told(before, DISTANCE)];
    return !(way > KILOMETRE && Math.abs(way - wayBefore) > KILOMETRE);
  }

  /** Whether only the clock leapt, as when a device learns the time: it goes on ticking, and so does the way. */
  function isClockSet(frames: readonly Frame[]): boolean {
    const records = frames.filter(({ plan }) => plan.global === RECORD);
    const times = records.map(({ time }) => time);
    if (frames.length < RUN || !isTicking(times) || times[0] === times.at(-1)) return false;
    return count < RUN || (isBeside(records[0]!) && !isOlder(records[0]!));
  }

  /**
   * An older file's times lie before this one's start. A device that was ahead learns that with its first place, or is
   * told another time zone.
   */
  const isOlder = ({ time }: Frame): boolean => {
    const back = last!.time - time;
    const isZone = back < DAY_S && Math.abs(back - Math.round(back / ZONE_S) * ZONE_S) <= CLOSE_S;
    return time < first && !isZone && !Number.isNaN(told(last, LATITUDE));
  };

  const told = (frame: Frame | undefined, field: number): number =>
    frame ? numberAt(view, frame.plan, frame.start, frame.plan.places.get(field)) : Number.NaN;

  /** What was known before must be known again, and be near. The last record may be half of one and half of other bytes. */
  const isBeside = (here: Frame): boolean =>
    [LATITUDE, LONGITUDE, DISTANCE].every((field) => {
      const [now, before, earlier] = [here, last, lastBut1].map((frame) => told(frame, field));
      const step = Math.min(Math.abs(before! - earlier!) || 0, LONGEST_WAY);
      const isNear = (other: number) =>
        Number.isNaN(other) || Math.abs(now! - other) <= step * STEPS + TEN_METRES;
      return isNear(before!) && isNear(earlier!);
    });

  /**
   * The same where a message began in the middle of other bytes. What is hours later may be a newer file, unless it begins
   * where this one was.
   */
  function goesOnAfterBreak(frames: readonly Frame[]): boolean {
    if (!goesOn(frames)) return false;
    if (!last || !frames.length || frames[0]!.time - last.time <= LONGEST_STEP_S) return true;
    const record = frames.find(({ plan }) => plan.global === RECORD);
    return (
      record !== undefined &&
      [LATITUDE, LONGITUDE, DISTANCE].every(
        (field) => !(Math.abs(told(record, field) - told(last, field)) > KILOMETRE),
      )
    );
  }

  return {
    /** Whether a message belongs to the recording. */
    holds(frame: Frame): boolean {
      const { plan, time, start } = frame;
      if (Number.isNaN(time) || !plan.reader) return true;
      const isRecord = plan.global === RECORD;
      if (last) {
        const step = time - last.time;
        still = step || !isRecord ? 0 : still + 1;
        const isUsual = isRecord ? step >= 0 && step <= MINUTE_S && still < RUN : isWithin(time, last.time);
        const { frames } = isUsual ? { frames: [] } : ahead(start - 1);
        if (!isUsual && !(isRecord && (goesOn(frames) || isClockSet(frames)))) return false;
      }
      if (!isRecord) return true;
      first = last ? Math.min(first, time) : time;
      lastBut1 = last;
      last = frame;
      count++;
      return true;
    },
    /** Where the recording goes on after a place at which it doesn't; -1 when it never does. `end`: of the odd message. */
    next(from: number, end: number | undefined): number {
      if (end !== undefined && end < limit) {
        const { frames, isToEnd } = ahead(end);
        if ((frames.length || isToEnd) && goesOn(frames)) return end;
      }
      /** As long as one message follows the other, only their times may be wrong, as of a device that wakes up. */
      let following = end;
      for (let at = from + 1; at < limit; at++) {
        const frame = frameAt(view, at, plans, readers, 0);
        const follows = at === following;
        if (follows) following = frame?.end;
        if (!frame?.plan.reader || frame.isDefinition || Number.isNaN(frame.time)) continue;
        if (last && !isWithin(frame.time, last.time)) continue;
        const { frames } = ahead(at);
        if (frames.length > 1 && (follows ? goesOn(frames) : goesOnAfterBreak(frames))) return at;
      }
      return -1;
    },
  };
}
