import { sumOf } from '../../base/lists.ts';

/** How much of a ride is spent at stops. */
export interface StopProfile {
  /** Stopped seconds for each riding second. */
  ratio: number;
  per_control_base_s?: number;
  /** Where the ratio comes from: "default" or "personal". */
  source?: string | null;
  confidence?: string;
  n_recent_rides?: number;
}

export const DEFAULT_STOP_RATIO = 0.18;
export const DEFAULT_CONTROL_BASE_S = 600;

/**
 * Seconds at each of the first `count` controls. Their total is `ratio` times the riding time of all legs. Each control
 * gets `baseS`, plus more the longer the leg before it is.
 */
export function distributeStops(
  count: number,
  legTimesS: readonly number[],
  ratio = DEFAULT_STOP_RATIO,
  baseS = DEFAULT_CONTROL_BASE_S,
  fixed: ReadonlyMap<number, number> = new Map(),
): number[] {
  const controls = legTimesS.slice(0, count).map((legS, i) => {
    const own = fixed.get(i);
    return { legS, fixedS: own === undefined ? undefined : Math.max(0, own) };
  });
  const fixedS = sumOf(controls.map((control) => control.fixedS ?? 0));
  const leftS = Math.max(0, Math.max(0, ratio) * sumOf(legTimesS) - fixedS);
  const free = controls.filter((control) => control.fixedS === undefined);
  const extraS = leftS - baseS * free.length;
  const freeLegsS = sumOf(free.map(({ legS }) => legS)) || 1;
  return controls.map(
    (control) =>
      control.fixedS ?? (extraS <= 0 ? leftS / free.length : baseS + (extraS * control.legS) / freeLegsS),
  );
}

/** Seconds of sleep that a ride usually needs, given its seconds of riding and stopping. */
export function suggestSleepS(awakeS: number): number {
  const hours = awakeS / 3600;
  return hours < 20 ? 0 : hours < 30 ? 3600 : hours < 40 ? 10_800 : 18_000;
}
