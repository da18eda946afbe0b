import { expect, test } from 'vitest';
import { extractGpxMetadata } from '../../library/formats/activityGpx.ts';
import { foldedName } from '../garmin/recordedTracks.ts';
import { garminLogFunctions, outingGpx, outingsOf } from './garminLog.ts';

const MODEL = 'GPSMAP 62s';
const MAKERS = [foldedName(MODEL)];
const NOON = Date.UTC(2026, 6, 1, 12);

/** Each segment covers a hundred metres a minute, between the two given minutes. */
function file(creator: string, ...segments: [from: number, to: number][]): string {
  const place = (minute: number) =>
    `<trkpt lat="45.0" lon="${(6 + minute * 0.00127).toFixed(5)}"><time>${new Date(NOON + minute * 60_000).toISOString()}</time></trkpt>`;
  const texts = segments.map(([from, to]) => {
    const minutes = Array.from({ length: to - from + 1 }, (_, i) => from + i);
    return `<trkseg>${minutes.map(place).join('')}</trkseg>`;
  });
  return `<gpx creator="${creator}" xmlns:x="x"><metadata><time>2026-08-01T00:00:00Z</time></metadata><trk><name>A</name>${texts.join('')}</trk></gpx>`;
}
const joined = (gpx: string) => gpx.replaceAll('</trkseg><trkseg>', '');

/** The first and last minute and the kilometres of each outing in these files. */
function outingsIn(...files: string[]) {
  const stretches = files.flatMap((gpx, at) =>
    garminLogFunctions.stretchesIn(gpx, MAKERS).map((stretch) => ({ ...stretch, fileName: String(at) })),
  );
  return outingsOf(stretches).map(({ parts }) => {
    const cut = files.flatMap((gpx, at) =>
      garminLogFunctions.cutOut(
        gpx,
        MAKERS,
        parts.filter(({ fileName }) => fileName === String(at)),
      ),
    );
    const { date, endMs, distanceM } = extractGpxMetadata(outingGpx(MODEL, 'Hiking', cut));
    return [(Date.parse(date) - NOON) / 60_000, (endMs - NOON) / 60_000, Math.round(distanceM / 100) / 10];
  });
}

test.each([
  [
    'a drive home between two outings',
    [joined(file(MODEL, [0, 60], [200, 260]))],
    [
      [0, 60, 6],
      [200, 260, 6],
    ],
  ],
  ['a short drive with the device switched off', [joined(file(MODEL, [0, 60], [90, 150]))], [[0, 150, 12]]],
  [
    'the newest outing first',
    [file(MODEL, [900, 960], [0, 60])],
    [
      [0, 60, 6],
      [900, 960, 6],
    ],
  ],
  [
    'a log that was saved at lunchtime',
    [file(MODEL, [0, 60]), file(MODEL, [0, 60], [70, 150])],
    [[0, 150, 14]],
  ],
  ['an outing in the archive and in the log', [file(MODEL, [0, 70]), file(MODEL, [71, 150])], [[0, 150, 15]]],
  ['a track planned in another program', [file('Planner', [0, 60])], []],
  ['a saved track without times', [file(MODEL, [0, 60]).replace(/<time>[^<]*<\/time>/g, '')], []],
  [
    'only waypoints',
    [`<gpx creator="${MODEL}"><wpt lat="45" lon="6"><time>2026-07-01T12:00:00Z</time></wpt></gpx>`],
    [],
  ],
  ['a truncated file', [file(MODEL, [0, 60]).slice(0, -200)], [[0, 57, 5.7]]],
])('%s', (_, files, outings) => {
  expect(outingsIn(...files)).toEqual(outings);
});
