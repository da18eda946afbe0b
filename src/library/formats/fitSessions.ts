import { HOUR_MS } from '../../base/calendarDays.ts';
import { haversineM, type Place } from '../../base/geodesy.ts';
import { altitudesOf, type FitMessages, type Records, rawColumn, type Session } from './fitMessages.ts';
import { heartRateSummary } from './heartRates.ts';

/** Seconds since the activity's start. */
export type Pause = [from: number, to: number];

const TIMER = 0;
const START = 0;

/** The times during which the timer was stopped. */
export function timerPauses(events: FitMessages['events'], start: number): Pause[] {
  const pauses: Pause[] = [];
  let stopped: number | null = null;
  for (const { time, event, type } of events) {
    if (event !== TIMER || time === null) continue;
    if (type !== START) stopped ??= time;
    else {
      // A stop from before the device knew the time doesn't count.
      if (stopped !== null && stopped >= start && time > stopped)
        pauses.push([stopped - start, time - start]);
      stopped = null;
    }
  }
  return pauses;
}

/** Millimetres a second: faster than any sport. */
export const TOP_SPEED = 400_000;
/** Metres. During a pause, people walk around. */
const ELSEWHERE_M = 200;

/** The indexes of positions that were reached during a pause, by car or train. `times`: seconds since the start. */
export function reachedInPauses(
  pauses: readonly Pause[],
  times: ArrayLike<number>,
  placeAt: (at: number) => Place | null,
): Set<number> {
  const reached = new Set<number>();
  let [pause, last] = [0, -1];
  for (let at = 0; at < times.length; at++) {
    const place = placeAt(at);
    if (!place) continue;
    const before = last < 0 ? null : placeAt(last);
    while (pause < pauses.length && pauses[pause]![1] <= times[last]!) pause++;
    const wasPaused = before && pause < pauses.length && pauses[pause]![1] <= times[at]!;
    if (wasPaused && haversineM(before.lat, before.lon, place.lat, place.lon) > ELSEWHERE_M) reached.add(at);
    last = at;
  }
  return reached;
}

const DAY_S = 86_400;
const MINUTE_S = 60;

/**
 * The start of the recording. A device may record nothing until it has a GPS fix; then only its session has the start.
 * But a session's start may also be from before the clock was set, or too late in a triathlon. It then doesn't fit the
 * records, and isn't used.
 */
export function startOf([first]: readonly Session[], times: Float64Array): number {
  const sessionStart = first?.start ?? 0;
  const from = times[0];
  if (!from) return sessionStart;
  const isFitting = sessionStart + (first?.elapsed ?? 0) / 1000 >= times.at(-1)! - MINUTE_S;
  const isStart = sessionStart <= from && sessionStart >= from - (isFitting ? DAY_S : MINUTE_S);
  return isStart ? sessionStart : from;
}

const MULTISPORT = 18;

/** Joins the sessions of a triathlon into one. */
function joinSessions(sessions: readonly Session[]): Session | null {
  const [first] = sessions;
  if (!first || sessions.length === 1) return first ?? null;
  const known = (name: keyof Session) => sessions.filter((session) => session[name] !== null);
  const sum = (name: keyof Session) =>
    known(name).length ? known(name).reduce((total, session) => total + session[name]!, 0) : null;
  const highest = (name: keyof Session) =>
    known(name).length ? Math.max(...known(name).map((session) => session[name]!)) : null;
  /** The average, weighted by the time of each part. */
  const mean = (name: keyof Session) => {
    const weight = known(name).reduce((total, { timer }) => total + (timer ?? 0), 0);
    const total = known(name).reduce((all, session) => all + session[name]! * (session.timer ?? 0), 0);
    return weight ? Math.round(total / weight) : null;
  };
  const isOneSport = sessions.every(({ sport }) => sport === first.sport);
  const [timer, distance] = [sum('timer'), sum('distance')];
  return {
    start: first.start,
    poolLength: first.poolLength,
    sport: isOneSport ? first.sport : MULTISPORT,
    subSport: isOneSport ? first.subSport : null,
    // The records give this, with the time between the parts.
    elapsed: null,
    timer,
    distance,
    calories: sum('calories'),
    ascent: sum('ascent'),
    descent: sum('descent'),
    // A centimetre per millisecond is 10⁴ mm/s, the unit of the field.
    fineSpeed: timer && distance ? Math.round((distance / timer) * 10_000) : null,
    speed: null,
    topSpeed: highest('topSpeed'),
    fineTopSpeed: highest('fineTopSpeed'),
    hr: mean('hr'),
    topHr: highest('topHr'),
    // Steps and pedal turns can't be mixed.
    cadence: isOneSport ? mean('cadence') : null,
    topCadence: isOneSport ? highest('topCadence') : null,
    power: mean('power'),
    topPower: highest('topPower'),
    temperature: mean('temperature'),
    topTemperature: highest('topTemperature'),
  };
}

const KILOMETRE_CM = 100_000;

/**
 * A damaged session may contain anything. Values that don't fit the records are removed, so that the records give them
 * instead.
 */
function dropWrongFigures(session: Partial<Session>, records: Records, spanMs: number, distanceCm = 0): void {
  const hours = spanMs / HOUR_MS + 1;
  const heights = altitudesOf(records).filter((metres) => !Number.isNaN(metres));
  const changes = heights.reduce((sum, metres, i) => sum + Math.abs(metres - (heights[i - 1] ?? metres)), 0);
  const most: Partial<Session> = {
    timer: (session.elapsed ?? spanMs + DAY_S * 1000) + MINUTE_S * 1000,
    distance: distanceCm ? 2 * distanceCm + KILOMETRE_CM : TOP_SPEED * 360 * hours,
    calories: 3000 * hours,
    ascent: heights.length ? changes + 200 : 3000 * hours,
    descent: heights.length ? changes + 200 : 10_000 * hours,
    hr: 250,
    topHr: 250,
    speed: TOP_SPEED,
    fineSpeed: TOP_SPEED,
    topSpeed: TOP_SPEED,
    fineTopSpeed: TOP_SPEED,
  };
  for (const [name, limit] of Object.entries(most) as [keyof Session, number][])
    if ((session[name] ?? 0) > limit) session[name] = null;
}

/**
 * Joins the sessions into one. The records give what the device didn't write, or what is missing from a truncated file.
 */
export function wholeSession(
  sessions: readonly Session[],
  records: Records,
  start: number,
  pauses: readonly Pause[],
): Partial<Session> {
  const session: Partial<Session> = joinSessions(sessions) ?? {};
  if (!records.count) return session;
  const spanMs = (rawColumn(records, 'time').at(-1)! - start) * 1000;
  const distanceCm = rawColumn(records, 'distance').findLast((value) => !Number.isNaN(value));
  dropWrongFigures(session, records, spanMs, distanceCm);
  const unrecorded = (session.elapsed ?? Number.NaN) - spanMs;
  const isLikely = unrecorded > -MINUTE_S * 1000 && unrecorded < DAY_S * 1000;
  const elapsed = isLikely ? session.elapsed! : spanMs;
  const pausedMs = pauses.reduce((ms, [from, to]) => ms + (to - from) * 1000, 0);
  const rates = session.hr ? null : heartRateSummary(rawColumn(records, 'hr'));
  return {
    ...session,
    elapsed,
    timer: session.timer || Math.max(0, elapsed - pausedMs),
    distance: session.distance || distanceCm || null,
    hr: session.hr || rates?.avg || null,
    topHr: session.topHr || rates?.max || null,
  };
}
