/*
 * Fills a test phone's library with generated activities and times how fast its first page is
 * read, in descending order, for one sort column after another. The library is built once, outside
 * the timing, and all columns are measured on the same data. Rows are stored first, then their
 * metrics, which carry the same id and sync time.
 */
import { extractGpxMetadata } from '../src/library/formats/activityGpx.ts';
import { settleRest } from '../src/library/import/settle.ts';
import {
  GPX_METRIC_COLUMNS,
  getActivityPage,
  markActivitySynced,
  type NewActivityRow,
  saveActivityMetrics,
} from '../src/library/store/activityStore.ts';
import { installTestPhone } from '../src/phone/test/testPhone.ts';
import { seeded } from '../src/virtual/generator/random.ts';
import { amount, type Figure, medianMs } from './figures.ts';

const ACTIVITIES = amount(10_000, 100);
const SPORTS = ['Running', 'Cycling', 'Trail running', 'Pool swimming', 'Windsurfing'];
/**
 * The metric columns come from the store itself, so a column added there is measured here without
 * a change.
 */
const SORT_KEYS = ['date', 'uploaded', 'distance', 'duration', 'ascent', ...GPX_METRIC_COLUMNS];

/** Reads the first page of a large library, sorted by each column in turn. */
export default async function list(): Promise<Figure[]> {
  installTestPhone();
  const all = Array.from({ length: ACTIVITIES }, (_, i) => activity(i));
  await markActivitySynced(...all.map(({ row }) => row));
  await settleRest();
  for (const { metrics } of all) await saveActivityMetrics(...metrics);
  const figures: Figure[] = [];
  for (const sortKey of SORT_KEYS) {
    const value = await medianMs(() => getActivityPage({ sortKey, desc: true }));
    figures.push({ name: `First of ${ACTIVITIES} activities by ${sortKey}`, value, unit: 'ms' });
  }
  return figures;
}

/** An activity and its cached metrics. */
function activity(index: number): { row: NewActivityRow; metrics: Parameters<typeof saveActivityMetrics> } {
  // The seed depends only on the index, so every run sorts the same library.
  const random = seeded(`activity ${index}`);
  // Activities start twelve hours apart, plus a shift of up to an hour, so no two share a start
  // and their order follows the index. Index 1 falls between 12:00 and 13:00 on 1 January 2010.
  const date = new Date(Date.UTC(2010, 0, 1) + index * 12 * 3_600_000 + random.whole(0, 3_600_000));
  // 2010-01-01T12:34:56.789Z loses its punctuation and then its milliseconds, which leaves
  // 20100101T123456.
  const id = date
    .toISOString()
    .replace(/[^0-9T]/g, '')
    .slice(0, 15);
  const row = {
    id,
    synced_at: date.getTime(),
    gpx_path: `/Documents/activities/${id}.gpx`,
    date: date.toISOString(),
    duration_s: random.whole(600, 20_000),
    distance_m: random.whole(1000, 90_000),
    d_plus: random.whole(0, 3000),
    activity_type: SPORTS[index % SPORTS.length] ?? '',
  };
  const values = Object.fromEntries(GPX_METRIC_COLUMNS.map((name) => [name, random.whole(0, 5000)]));
  // Reading an empty GPX supplies the complete set of fields. The three that matter here are then
  // overwritten to agree with the row.
  const metadata = {
    ...extractGpxMetadata('<gpx></gpx>'),
    date: row.date,
    durationS: row.duration_s,
    distanceM: row.distance_m,
  };
  return { row, metrics: [id, row.synced_at, JSON.stringify(metadata), values] };
}
