import { DAY_MS, HOUR_MS } from '../src/base/calendarDays.ts';
import { generateActivity, type SportKind } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';

/** The athlete's activities: the sport, how many days ago, and at what hour. */
const LOG: readonly [SportKind, number, number][] = [
  ['ride', 2, 8],
  ['run', 4, 17],
  ['windsurf', 5, 13],
  ['ride', 9, 9],
  ['trailRun', 11, 7],
  ['openWaterSwim', 13, 11],
  ['run', 16, 18],
  ['hike', 20, 9],
  ['ride', 27, 8],
  ['run', 33, 17],
  ['sail', 41, 14],
  ['trailRun', 52, 8],
];

/** FIT files of an athlete's last two months, each created when it is needed. */
export function* sampleFiles(nowMs: number): Generator<Uint8Array> {
  const today = Math.floor(nowMs / DAY_MS) * DAY_MS;
  for (const [seed, [sport, daysAgo, hour]] of LOG.entries()) {
    const startMs = today - daysAgo * DAY_MS + hour * HOUR_MS + seed * 133_000;
    yield toFit(generateActivity(sport, 900 + seed, { startMs }));
  }
}
