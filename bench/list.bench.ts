import { extractGpxMetadata, type GpxMetadata } from '../src/library/formats/activityGpx.ts';
import { GPX_METRIC_COLUMNS, getActivityPage, getDb } from '../src/library/store/activityStore.ts';
import type { SqlStatement } from '../src/phone/database.ts';
import { installTestPhone } from '../src/phone/test/testPhone.ts';
import { seeded } from '../src/virtual/generator/random.ts';
import { type Figure, medianMs } from './figures.ts';

const ACTIVITIES = 10_000;
const SPORTS = ['Running', 'Cycling', 'Trail running', 'Pool swimming', 'Windsurfing'];
const SORT_KEYS = ['date', 'uploaded', 'distance', 'duration', 'ascent', ...GPX_METRIC_COLUMNS];

/** The first page of a large library, by every column that it can be sorted by. */
export default async function list(): Promise<Figure[]> {
  installTestPhone();
  const db = await getDb();
  await db.all(Array.from({ length: ACTIVITIES }, (_, i) => rowsOf(i)).flat());
  const figures: Figure[] = [];
  for (const sortKey of SORT_KEYS) {
    const value = await medianMs(() => getActivityPage({ sortKey, desc: true }));
    figures.push({ name: `First of ${ACTIVITIES} activities by ${sortKey}`, value, unit: 'ms' });
  }
  return figures;
}

/** An activity and its cached metrics. */
function rowsOf(index: number): SqlStatement[] {
  const random = seeded(`activity ${index}`);
  const date = new Date(Date.UTC(2010, 0, 1) + index * 12 * 3_600_000 + random.whole(0, 3_600_000));
  const id = date
    .toISOString()
    .replace(/[^0-9T]/g, '')
    .slice(0, 15);
  const durationS = random.whole(600, 20_000);
  const distanceM = random.whole(1000, 90_000);
  const metadata: GpxMetadata = {
    ...extractGpxMetadata('<gpx></gpx>'),
    date: date.toISOString(),
    durationS,
    distanceM,
  };
  return [
    {
      sql: 'INSERT INTO activities VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
      values: [
        id,
        date.getTime(),
        `/Documents/activities/${id}.gpx`,
        date.toISOString(),
        durationS,
        distanceM,
        random.whole(0, 3000),
        SPORTS[index % SPORTS.length] ?? '',
        '',
        date.getTime(),
        random.whole(0, 4000),
      ],
    },
    {
      sql: `INSERT INTO activity_metrics VALUES (?, ?, ?, ${GPX_METRIC_COLUMNS.map(() => '?').join(', ')})`,
      values: [
        id,
        date.getTime(),
        JSON.stringify(metadata),
        ...GPX_METRIC_COLUMNS.map(() => random.whole(0, 5000)),
      ],
    },
  ];
}
