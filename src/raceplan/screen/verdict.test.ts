/*
 * Checks how the verdict ends for rides that are in time, late on the way or late at the finish.
 * Each row lists the minutes in hand per control, the last being the finish, and a helper builds
 * just the timeline fields that the verdict reads.
 */
import { expect, test } from 'vitest';
import type { RideTimeline } from '../engine/timeline.ts';
import { verdictText } from './verdict.ts';

/** The verdict on a ride whose controls leave that many minutes. */
const verdictOf = (...minutes: (number | null)[]) => {
  const controls = minutes.map((left, i) => ({
    label: `C${i + 1}`,
    margin_s: left === null ? null : left * 60,
  }));
  const known = controls.filter(({ margin_s }) => margin_s !== null);
  // Sorts the filtered copy, so `controls` stays in riding order and its last entry is still the
  // finish.
  const [worst] = known.sort((a, b) => a.margin_s! - b.margin_s!);
  return verdictText({
    finish_eta_dt: '2026-06-20T18:00:00',
    worst_margin_s: worst?.margin_s ?? null,
    worst_margin_control: worst?.label ?? null,
    controls,
  } as RideTimeline);
};

test.each([
  [[null, null], '.'],
  [[90, 45], ' — about 45\u00a0min inside the limit.'],
  [[30, 90], ' — about 1h\u00a030m inside the limit. Tightest: C1, 30\u00a0min spare.'],
  [[-5, 90], ' — about 1h\u00a030m inside the limit. Too late at C1: 5\u00a0min.'],
  [[-5, -20, 90], ' — about 1h\u00a030m inside the limit. Too late at 2 controls on the way.'],
  [[10, -65], ' — about 1h\u00a05m OVER the limit.'],
])('with %j minutes left, the verdict ends: %s', (minutes, end) =>
  expect(verdictOf(...minutes)).toBe(`You'd finish ~Sat 18:00${end}`),
);
