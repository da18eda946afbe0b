import { either } from '../../base/language.ts';
import { type AlertnessBand, band, DANGER_ALERTNESS, TIRED_ALERTNESS } from './alertness.ts';
import { clockText } from './dayMinutes.ts';
import { analyzeDays, type BedOption } from './days.ts';
import { athleteFromDict, defaultAthlete, eventFromDict } from './event.ts';
import { type Outcome, refusalOf } from './outcome.ts';
import type { ResupplyAnalysis } from './resupply.ts';
import { rideClock, secondsBetween } from './rideClock.ts';
import { roundHalfEven } from './rounding.ts';
import { buildTimeline, type RideTimeline, type TimelineRequest } from './timeline.ts';
import { hhmm, parseIso19 } from './wallClock.ts';

/** Suggests when to sleep on a long ride, and for how long. It plans the ride for each bedtime and length of sleep. */

export interface SleepOptionsRequest extends TimelineRequest {
  pois?: ResupplyAnalysis | null;
}

export interface SleepOptionsReport {
  /** The fastest first. The last one may be an extra: the one that keeps the rider most awake. */
  options: SleepOption[];
  /** Without any sleep. */
  baseline: SleepOption;
  /** 0 when the first option keeps the rider awake enough. */
  recommended: 0 | null;
  tried: number;
  note: string;
}

export interface SleepOption {
  /** "HH:MM"; null without sleep. */
  bed: string | null;
  wake: string | null;
  hours: number;
  finish: string;
  elapsed_h: number;
  min_alertness: number | null;
  min_at: string | null;
  band: AlertnessBand;
  worst_margin_s: number | null;
  nights: SleepOptionNight[];
}

export interface SleepOptionNight {
  km: number;
  start: string;
  end: string;
  hours: number;
  no_bed: boolean;
  nearest_bed: BedOption | null;
}

const BEDS_H = [21.5, 22, 22.5, 23, 23.5, 0, 0.5, 1, 1.5, 2];
const LENGTHS_H = [1.5, 3, 4.5, 6, 7.5];
const MOST_SHOWN = 6;
const FEW_SHOWN = 3;
const BUDGET_MS = 75_000;
const MIN_AFTER_START_S = 10_800;
const MIN_BEFORE_FINISH_S = 9000;

/**
 * The search gives way this often. Doing so takes a browser as long as a plan, so once after each plan is too often.
 */
const TURN_MS = 30;

/** Lets other work run, so that a question about the plan doesn't wait for the whole search. */
const giveWay = () => new Promise<void>((resolve) => setTimeout(resolve));

/** Never rejects. `progress` gets the number of plans tried so far, and the total. */
export async function suggestSleepAsync(
  body: SleepOptionsRequest,
  progress: (done: number, total: number) => void = () => {},
  { now = () => performance.now() } = {},
): Promise<Outcome<SleepOptionsReport>> {
  try {
    const startMs = now();
    let turnMs = startMs;
    const event = eventFromDict(body.event ?? {}, rideClock(body).time);
    const athlete = body.athlete ? athleteFromDict(body.athlete) : defaultAthlete;
    const { bed_h = 22, wake_h = 6 } = body.habit ?? {};
    const { stops_s, stop_total_s, is_total_with_planned, stop_profile, stop_events } = body;
    const { wind_speed_delta_kmh, tz, clock_change, whole_minutes } = body;
    const stops = { stops_s, stop_total_s, is_total_with_planned, stop_profile, stop_events };
    const ride = { ...stops, wind_speed_delta_kmh, tz, clock_change, whole_minutes };
    const fatigue = { enabled: true, model: 'twoprocess', bed_h, wake_h };
    const baseline = buildTimeline(event, athlete, { ...ride, fatigue });
    if (!baseline.ok) return baseline;

    const plans = BEDS_H.flatMap((bedH) => LENGTHS_H.map((hours) => ({ bedH, hours })));
    const tried: { option: SleepOption; isSleep: boolean }[] = [];
    for (const [i, { bedH, hours }] of plans.entries()) {
      const nowMs = now();
      if (nowMs - startMs > BUDGET_MS) break;
      if (nowMs - turnMs >= TURN_MS) {
        turnMs = nowMs;
        await giveWay();
      }
      const no_ride = { start_h: bedH, end_h: bedH + hours };
      const timeline = buildTimeline(event, athlete, { ...ride, fatigue, no_ride });
      const wake = clockText((bedH + hours) * 60);
      if (timeline.ok) {
        const option = { ...summaryOf(timeline, body.pois), bed: clockText(bedH * 60), wake, hours };
        tried.push({ option, isSleep: hasSleep(timeline) });
      }
      progress(i + 1, plans.length);
    }
    const usual = [bed_h, wake_h].map((hour) => clockText(hour * 60)).join(either(' to ', ' à '));
    return {
      ok: true,
      ...ranked(tried.flatMap(({ option, isSleep }) => (isSleep ? [option] : []))),
      baseline: summaryOf(baseline, body.pois),
      tried: tried.length,
      note: either(
        `Based on sleep research for a rider who usually sleeps from ${usual}, not on your own rides. Good for comparing plans, but no guarantee.`,
        `D’après la recherche sur le sommeil, pour un cycliste qui dort d’habitude de ${usual}, et non d’après vos activités. Utile pour comparer, mais sans garantie.`,
      ),
    };
  } catch (error) {
    return refusalOf(error);
  }
}

/** Nobody lies down right after the start or before the finish. */
function hasSleep({ controls, start_dt, finish_eta_dt }: RideTimeline): boolean {
  return controls
    .flatMap(({ rests }) => rests)
    .some(
      (rest) =>
        secondsBetween(start_dt ?? '', rest.start) >= MIN_AFTER_START_S &&
        secondsBetween(rest.end, finish_eta_dt) >= MIN_BEFORE_FINISH_S,
    );
}

function summaryOf(timeline: RideTimeline, pois?: ResupplyAnalysis | null): SleepOption {
  const { alertness, finish_eta_dt, elapsed_time_s, worst_margin_s } = timeline;
  const days = analyzeDays(timeline, pois);
  return {
    bed: null,
    wake: null,
    hours: 0,
    finish: finish_eta_dt,
    elapsed_h: roundHalfEven(elapsed_time_s / 3600, 1),
    min_alertness: alertness?.min ?? null,
    min_at: alertness?.min_at ?? null,
    band: band(alertness?.min ?? 0),
    worst_margin_s,
    nights: (days.ok ? days.nights : []).map(({ km, start, end, hours, no_bed, sleep_at }) => ({
      km,
      start: hhmm(parseIso19(start)),
      end: hhmm(parseIso19(end)),
      hours,
      no_bed,
      nearest_bed: sleep_at[0] ?? null,
    })),
  };
}

const awake = ({ min_alertness }: SleepOption) => min_alertness ?? 0;

function ranked(tried: readonly SleepOption[]): Pick<SleepOptionsReport, 'options' | 'recommended'> {
  const inTime = tried.filter(({ worst_margin_s }) => (worst_margin_s ?? 0) >= 0);
  const acceptable = inTime
    .filter((plan) => awake(plan) >= DANGER_ALERTNESS)
    .sort((a, b) => a.elapsed_h - b.elapsed_h);
  const good = acceptable.filter((plan) => awake(plan) >= TIRED_ALERTNESS);
  const byAlertness = (a: SleepOption, b: SleepOption) => awake(b) - awake(a) || a.elapsed_h - b.elapsed_h;
  // If no plan in time keeps the rider awake enough, the most awake ones count. If no plan is in time, the least late
  // do.
  const little = inTime.length
    ? inTime.toSorted(byAlertness)
    : tried.toSorted((a, b) => (b.worst_margin_s ?? 0) - (a.worst_margin_s ?? 0));
  const options = (good.length ? good : acceptable.length ? acceptable : little.slice(0, FEW_SHOWN)).slice(
    0,
    MOST_SHOWN,
  );
  const [mostAwake] = tried.toSorted(byAlertness);
  if (mostAwake && !options.includes(mostAwake)) options.push(mostAwake);
  return { options, recommended: good.length ? 0 : null };
}
