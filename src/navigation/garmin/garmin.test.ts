/*
 * Tests the Garmin route and place code, from choosing the important points of a line up to whole
 * transfers. The first tests call the GPX builders directly and need no device. The later ones run
 * against a virtual handheld with two memory cards, which is plugged in anew before each test, and
 * check both what the board reports and what ends up in the handheld's folders. A file dialog is
 * answered in advance by giving the test phone a file.
 */
import { beforeEach, expect, test } from 'vitest';
import { connect, type GarminDeviceInfo } from '../../devices/garmin/garminStorage.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { createHandheld, type Handheld } from '../../virtual/garmin/handheld.ts';
import { gpsmap } from '../../virtual/garmin/handheldContents.ts';
import { firstVolumeOf, joinedHandhelds } from '../../virtual/garmin/handhelds.ts';
import { parseRouteGpx } from '../gpxRoute.ts';
import { dpRank } from '../importantPoints.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { listLibrary } from '../routeLibrary.ts';
import { buildEtrexGpx } from './etrexGpx.ts';
import { fittedGpx } from './fittedGpx.ts';
import { createGarminBoard } from './garminBoard.ts';
import {
  exportGarminGpxFiles,
  type GarminExportProgress,
  isGarminWaypointFile,
  listGarminPoiPreviews,
  listGarminRoutePreviews,
} from './garminGpx.ts';
import { garminPlaces, garminRoutes } from './garminKinds.ts';

/**
 * Builds the separate x and y arrays that dpRank takes, from pairs that are easier to read.
 */
const line = (...points: [x: number, y: number][]) => ({
  x: Float64Array.from(points, ([x]) => x),
  y: Float64Array.from(points, ([, y]) => y),
});

test('the points that matter most to the shape stay, and of equal ones the first', () => {
  const zigzag = line([0, 0], [1, 5], [2, 0], [3, -5], [4, 0], [5, 1], [6, 0]);
  expect(dpRank(zigzag, [], 0)).toEqual([0, 6]);
  // Points 1 and 3 both lie 5 away from the line between the ends, and the earlier one wins.
  expect(dpRank(zigzag, [], 1)).toEqual([0, 1, 6]);
  // The count of 2 comes on top of the ends and the required points. Index 5 is kept although it
  // hardly matters, 9 and -1 lie outside the line and are ignored, and 1 and 3 fill the two
  // places.
  expect(dpRank(zigzag, [9, 5, -1], 2)).toEqual([0, 1, 3, 5, 6]);
  expect(dpRank(zigzag, [], 99)).toEqual([0, 1, 2, 3, 4, 5, 6]);
});

/** Up a valley with a dead end every 200 m. */
function valley(deadEnds: number) {
  // The result has 2 + 3 × deadEnds points: the start, three for each dead end, and the last point
  // up the valley.
  const points = [{ lat: 45, lon: 6, ele: null }];
  for (let i = 0; i < deadEnds; i++) {
    const lat = 45 + (i + 1) * 0.0018;
    // Leaves the valley eastwards for about 200 m and comes back to the same spot, so the route
    // meets itself there.
    points.push({ lat, lon: 6, ele: null }, { lat, lon: 6.0025, ele: null }, { lat, lon: 6, ele: null });
  }
  return pointsToGpx('Up & "down"', [...points, { lat: 45 + (deadEnds + 1) * 0.0018, lon: 6, ele: null }]);
}

// A dead end yields three pins. Five make 15, which all fit. Thirty make 90, but of the 50 points
// 25 are reserved for the shape, so 25 pins fit and 65 are dropped. Without dead ends the
// resampled line has just 41 points, and all are used.
test.each([
  [0, 0, 41],
  [5, 15, 50],
  [30, 25, 50],
])(
  'with %i dead ends, %i of the route’s %i points are pins, and it reaches its end',
  (deadEnds, pins, count) => {
    const { gpx, stats } = buildEtrexGpx(valley(deadEnds), { mode: 'route' });
    expect(stats).toMatchObject({ mode: 'route', junctions: deadEnds, turnarounds: deadEnds, pins });
    expect(stats.waypointsDropped).toBe(3 * deadEnds - pins);
    expect(stats.pointsOut).toBe(count);
    expect(gpx.match(/<rtept [^>]*><name>/g) ?? []).toHaveLength(pins);
    const { name, points } = parseRouteGpx(gpx, '');
    expect([name, points.length]).toEqual(['Up & "down"', count]);
    const latitudes = points.map(({ lat }) => lat);
    const legs = latitudes.slice(1).map((lat, i) => lat - latitudes[i]!);
    // No step north may cover a fifth of the way or more. If pins near the start used up the
    // points, one long leg to the end would fail this.
    expect(Math.max(...legs) / (latitudes.at(-1)! - 45)).toBeLessThan(0.2);
  },
);

test('a long track is thinned to what the device holds, and keeps its pins', () => {
  // One point more than the default limit of 10,000. The sine moves the points sideways, so the
  // line isn't simply straight.
  const points = Array.from({ length: 10_001 }, (_, i) => ({
    lat: 45 + i / 1e4,
    lon: 6 + Math.sin(i) / 1e4,
    ele: null,
  }));
  const { gpx, stats } = buildEtrexGpx(pointsToGpx('Long', points), { mode: 'track', name: 'Mine' });
  expect(stats).toMatchObject({ pointsIn: 10_001, pointsOut: 10_000, waypointsDropped: 0 });
  const { name, points: kept } = parseRouteGpx(gpx, '');
  // Latitudes 45 and 46 are the first and last point, so thinning kept both ends.
  expect([name, kept.length, kept[0]?.lat, kept.at(-1)?.lat]).toEqual(['Mine', 10_000, 45, 46]);
  // At three pins each, 700 dead ends give 2100, more than the limit of 2000.
  const many = buildEtrexGpx(valley(700), { mode: 'track' }).stats;
  expect([many.pins, many.waypointsDropped > 0]).toEqual([2000, true]);
});

let phone: TestPhone;
let handheld: Handheld;
let info: GarminDeviceInfo;
// The native module must be in place before the handheld is plugged in and connected. A new phone
// and handheld for each test keep files written by one test out of the next.
beforeEach(async () => {
  phone = installTestPhone();
  handheld = createHandheld({ cards: 2 });
  phone.native.modules.GarminModule = handheld.module;
  handheld.plugIn();
  info = await connect();
  // Folders are indexed by drive: 0 is the internal memory, 1 and 2 are the cards.
  const { folders } = handheld.state;
  // Neither file can be listed as a route, since one has a single point and the other isn't GPX.
  // An export still copies both.
  folders[1] = {
    'To the cove.gpx': pointsToGpx('Card', [{ lat: 1, lon: 1, ele: null }]),
    'broken.gpx': '<html>',
  };
  folders[2] = {
    'To the cove.gpx': pointsToGpx('', [
      { lat: 1, lon: 1, ele: null },
      { lat: 1, lon: 2, ele: null },
    ]),
  };
});

test('files with the same name on several drives are all exported, under different names', async () => {
  const reported: GarminExportProgress[] = [];
  const files = await exportGarminGpxFiles(info, garminRoutes.isWanted, (progress) =>
    reported.push(progress),
  );
  // The prefix names the drive, which keeps the three files called "To the cove.gpx" apart.
  expect(files.map(({ fileName }) => fileName)).toEqual([
    'device_Été 100% & Hütte #2.gpx',
    'device_To the cove.gpx',
    'device_Ridge walk.gpx',
    'sdcard_To the cove.gpx',
    'sdcard_broken.gpx',
    'sdcard2_To the cove.gpx',
  ]);
  expect(phone.fileDialogs.downloads).toHaveLength(6);
  expect(reported).toEqual([{ phase: 'reading' }, { phase: 'done', count: 6 }]);
});

test('a drive or file that can’t be read is left out, and the others are shown', async () => {
  const routes = await listGarminRoutePreviews(info);
  expect(routes.map(({ name, pointCount, volumeIndex }) => [name, pointCount, volumeIndex])).toEqual([
    ['Été 100% & Hütte #2', 30, 0],
    ['To the cove', 81, 0],
    ['Ridge walk', 240, 0],
    ['To the cove', 2, 2],
  ]);
  // Only the next listing fails, which is that of the internal memory. Card 1 has nothing to show,
  // so the route on card 2 remains.
  handheld.control.failNext('listGpxDirFiles', 'gone');
  expect((await listGarminRoutePreviews(info)).map(({ volumeIndex }) => volumeIndex)).toEqual([2]);
  const places = await listGarminPoiPreviews(info);
  expect(places.map(({ waypoint }) => waypoint.name)).toEqual(['Car park', 'Cove']);
  // Capitals make no difference, but the word in the middle of a name isn't enough.
  expect(['WAYPOINTS_1.gpx', 'My waypoints.gpx'].map(isGarminWaypointFile)).toEqual([true, false]);
});

test('an unplugged device isn’t shown as an empty one', async () => {
  handheld.unplug();
  // Listing rejects, whereas the export below resolves to an empty list and reports the failure
  // through its progress callback. Callers of the export must watch that callback to tell an error
  // from an empty device.
  await expect(listGarminRoutePreviews(info)).rejects.toThrow('No Garmin device is attached');
  const reported: GarminExportProgress[] = [];
  expect(
    await exportGarminGpxFiles(info, garminRoutes.isWanted, (progress) => reported.push(progress)),
  ).toEqual([]);
  expect(reported.at(-1)).toEqual({ phase: 'error', error: 'No Garmin device is attached' });
});

const holds = (name: string, inside: string) =>
  `<gpx version="1.1"><metadata><name>${name}</name></metadata>${inside}</gpx>`;
const track = (lat: number) => [0, 1].map((lon) => `<trkpt lat="${lat}" lon="${lon}"></trkpt>`).join('');
/**
 * The latitude marks the content, so a test can tell which of several files was stored under a
 * name.
 */
const routeFile = (lat: number) => holds('Day', `<trk><trkseg>${track(lat)}</trkseg></trk>`);
const HUTS = holds('Huts', '<wpt lat="45" lon="6"><name>Hut</name></wpt>');

test('a file gets its own name on the card, and one without a route is refused', async () => {
  const board = createGarminBoard(info, garminRoutes);
  // Sends one file through the dialog and returns either the error text or the name it got on the
  // card.
  const send = async (fileName: string, text: string) => {
    phone.fileDialogs.give(fileName, text);
    await board.sendFile();
    const { sending, sendError, sent } = board.get();
    return sending === 'error' ? sendError : sent?.fileName;
  };
  // This is left on a card that was pulled out during a write.
  handheld.state.folders[1] = { 'route.gpx': '' };
  expect(await send('route.gpx', routeFile(1))).toBe('route.gpx');
  // The name differs from the stored one only in case, but the content is different, so it gets a
  // number instead of replacing the first file.
  expect(await send('Route.GPX', routeFile(2))).toBe('Route 2.gpx');
  // The same content under the same name keeps that name, and no second copy appears.
  expect(await send('route.gpx', routeFile(1))).toBe('route.gpx');
  expect(await send('Day 1: Alps?.gpx', routeFile(3))).toBe('Day 1_ Alps_.gpx');
  // Nothing usable is left of this name, so "Route" takes its place. That name and number 2 are
  // taken, which leads to 3.
  expect(await send('...\n.gpx', routeFile(4))).toBe('Route 3.gpx');
  expect(await send('greeting.gpx', 'hello')).toBe('Invalid GPX file');
  expect(await send('huts.gpx', HUTS)).toMatch(/^There is no route/);
  expect(Object.keys(handheld.state.folders[1]!)).toEqual([
    'route.gpx',
    'Route 2.gpx',
    'Day 1_ Alps_.gpx',
    'Route 3.gpx',
  ]);
  // The first route is still there, so the file named Route.GPX didn't overwrite it.
  expect(handheld.state.folders[1]!['route.gpx']).toContain('<trkpt lat="1"');
  // The phone keeps each route, but only once.
  expect(await listLibrary()).toHaveLength(4);
});

/**
 * The index is appended as digits, so 45.9 is followed by 45.10, and the longitude repeats after
 * seven points. The line therefore jumps about instead of running straight.
 */
const placesOn = (element: string, count: number) =>
  Array.from({ length: count }, (_, i) => `<${element} lat="45.${i}" lon="${6 + (i % 7) / 100}"/>`).join('');

// The last column counts the points of each track or route. A route of 251 points is one over its
// limit and becomes a track, but keeps them all, as a track may have 1000 here. In the last case
// two segments of 900 share one track and are thinned to 1000 together, while the 800 of the
// second track stay.
test.each([
  ['a track without a name', `<trk><trkseg>${track(1)}</trkseg></trk>`, 'Tour', 'trk', [2]],
  ['a track with a blank name', `<trk><name> </name><trkseg>${track(1)}</trkseg></trk>`, 'Tour', 'trk', [2]],
  [
    'a track with a name of its own',
    `<trk><name>A &amp; B</name><trkseg>${track(1)}</trkseg></trk>`,
    'A & B',
    'trk',
    [2],
  ],
  ['a short route', `<rte><name>R</name>${placesOn('rtept', 250)}</rte>`, 'R', 'rte', [250]],
  ['a long route', `<rte><name>R</name>${placesOn('rtept', 251)}</rte>`, 'R', 'trk', [251]],
  [
    'a track for each day',
    `<trk><trkseg>${placesOn('trkpt', 900)}</trkseg><trkseg>${placesOn('trkpt', 900)}</trkseg></trk><trk><trkseg>${placesOn('trkpt', 800)}</trkseg></trk>`,
    'Tour',
    'trk',
    [1000, 800],
  ],
])('%s is sent in the form that a handheld shows', (_, inside, name, kind, counts) => {
  const hut = '<wpt lat="45" lon="6"><name>Hut</name></wpt>';
  const { gpx } = fittedGpx(`<gpx>${hut}${inside}</gpx>`, { name: 'Tour' }, 1000);
  const page = gpx.split(new RegExp(`<${kind}>`)).slice(1);
  expect(page.map((way) => way.split(`<${kind}pt `).length - 1)).toEqual(counts);
  // With several tracks only the first is parsed, since the second gets the name with a number
  // added.
  expect(parseRouteGpx(page.length > 1 ? `<gpx><trk>${page[0]}` : gpx, '').name).toBe(name);
  expect(gpx).toContain(hut);
  // However many points are left out, the track reaches its end.
  expect(gpx).toContain(inside.match(/lat="[^"]+" lon="[^"]+"/g)!.at(-1));
  expect(gpx).toMatch(new RegExp(`</${kind}></gpx>$`));
});

test('a file is sent only to the handheld that was shown when the user picked it', async () => {
  const next = createHandheld({ model: gpsmap, firstVolume: firstVolumeOf(1) });
  phone.native.modules.GarminModule = joinedHandhelds([handheld, next]);
  const board = createGarminBoard(info, garminRoutes);
  phone.fileDialogs.give('route.gpx', routeFile(1));
  // Not awaited yet, so that the handhelds are swapped while this transfer is still under way.
  const sending = board.sendFile();
  handheld.unplug();
  next.plugIn();
  board.follow(await connect());
  await sending;
  // The board already shows the new handheld, yet the transfer started for the old one fails
  // instead of moving over.
  expect(board.get()).toMatchObject({ sending: 'error', cards: [{ name: 'GPSMAP 66s' }] });
  expect(next.state.folders[1]).toEqual({});
  phone.fileDialogs.give('route.gpx', routeFile(1));
  // A transfer started after the swap does reach the new handheld.
  await board.sendFile();
  expect(Object.keys(next.state.folders[1]!)).toEqual(['route.gpx']);
});

test('places that were sent are listed on the device, and can be exported', async () => {
  const board = createGarminBoard(info, garminPlaces);
  phone.fileDialogs.give('route.gpx', routeFile(1));
  await board.sendFile();
  // The route file has no waypoints, so a board for places refuses it, just as the routes board
  // refuses the huts.
  expect(board.get().sendError).toMatch(/^There are no POIs/);
  phone.fileDialogs.give('huts.gpx', HUTS);
  await board.sendFile();
  await board.refresh();
  // The first two places come from the internal memory, the third from the card that was just
  // written.
  expect(board.get().items?.map(({ waypoint }) => waypoint.name)).toEqual(['Car park', 'Cove', 'Hut']);
  await board.exportAll();
  expect(board.get().exported.map(({ fileName }) => fileName)).toEqual([
    'device_Waypoints_12-SEP-26.gpx',
    'sdcard_huts.gpx',
  ]);
});
