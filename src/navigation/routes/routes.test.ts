import { beforeEach, expect, test } from 'vitest';
import type { WatchNavigation } from '../../devices/watch/navigationRegions.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { legacyNavigation } from '../../virtual/watch/legacyWaypoints.ts';
import type { Codename } from '../../virtual/watch/models.ts';
import type { WatchPort } from '../../virtual/watch/watchPort.ts';
import { pointsPast } from '../alongLine.ts';
import { parseRouteGpx } from '../gpxRoute.ts';
import { pickAndParseRoute } from '../pickedGpx.ts';
import { type PinnedRoute, withPins } from '../pins/withPins.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { hashText } from '../storedGpx.ts';
import { routeFromGpx } from '../watchRoute.ts';
import type { FittingWaypoints } from '../waypointRoom.ts';
import { type RouteUploadProgress, removeRouteFromWatch, uploadRoute } from './changeRoutes.ts';
import { exportNavigationToGpx, exportSingleRouteToGpx, exportSingleWaypointToGpx } from './exportRoutes.ts';
import { getCachedNavigation, readOnWatchNavigation } from './navigationOnWatch.ts';
import { createRoutesOnWatch, fittingOnWatch } from './routesOnWatch.ts';

let phone: TestPhone;
let port: WatchPort;
let plugIn: PhoneWithWatch['plugIn'];
beforeEach(() => {
  ({ phone, port, plugIn } = phoneWithWatch());
});

const points = [0, 1, 2].map((i) => ({
  lat: 45 + i / 100,
  lon: 6 + i / 50,
  ele: i === 1 ? null : 500.4 + i,
}));

async function send(name: string): Promise<RouteUploadProgress> {
  phone.fileDialogs.give('route.GPX', pointsToGpx(name, points));
  const reported: RouteUploadProgress[] = [];
  const route = await pickAndParseRoute();
  await uploadRoute(route!, (progress) => reported.push(progress));
  return reported.at(-1)!;
}
const routeNames = async () => (await readOnWatchNavigation()).routes.map(({ name }) => name);

test('a route is added to those on the watch, exported as GPX, and removed', async () => {
  plugIn('Emu');
  const [before] = (await readOnWatchNavigation()).routes;
  expect(await send('A/B: C?')).toMatchObject({
    phase: 'done',
    routeName: 'A/B: C?',
    pointCount: 3,
    waypointCount: 2,
  });
  expect(await getCachedNavigation()).toBeNull();
  const { routes, waypoints } = await readOnWatchNavigation();
  expect(routes[0]).toEqual(before);
  expect(waypoints.filter(({ routeName }) => routeName === 'A/B: C?').map(({ name }) => name)).toEqual([
    'Start',
    'End',
  ]);
  expect(await getCachedNavigation()).toEqual({ routes, waypoints });
  expect(await phone.preferences.getItem('corvell:cachedNavigation')).toContain('"altitude":500}');

  await exportSingleRouteToGpx(routes[1]!);
  const [file] = phone.fileDialogs.downloads;
  expect(file?.fileName).toBe('A_B_ C_.gpx');
  const exported = parseRouteGpx(new TextDecoder().decode(file?.bytes), '');
  expect(exported.name).toBe('A/B: C?');
  exported.points.forEach(({ lat, lon, ele }, i) => {
    expect(lat).toBeCloseTo(points[i]!.lat, 4);
    expect(lon).toBeCloseTo(points[i]!.lon, 4);
    expect(ele).toBe([500, null, 502][i]);
  });

  await send('A/B: C?');
  expect(await routeNames()).toEqual(['Seafront', 'A/B: C?']);
  await removeRouteFromWatch('Seafront');
  expect(await routeNames()).toEqual(['A/B: C?']);
  await expect(removeRouteFromWatch('Seafront')).rejects.toThrow('“Seafront” is no longer on the watch');
  expect(await getCachedNavigation()).toBeNull();
});

test('nothing is written if the routes on the watch can’t be read', async () => {
  plugIn('Emu');
  port.control.failNext('readRegion', 'cable');
  expect(await send('New')).toEqual({
    phase: 'error',
    error:
      'Couldn’t read the routes already on the watch, nothing was written (they would have been lost): cable',
  });
  port.control.failNext('readRegion', 'cable');
  await expect(removeRouteFromWatch('Seafront')).rejects.toThrow('nothing was written: cable');
  for (let read = 0; read < 4; read++) port.control.cutNext('readRegion', 2700);
  expect(await send('New')).toMatchObject({
    phase: 'error',
    error: /nothing was written .* only 2700 of \d+ bytes/,
  });
  expect(port.control.operations()).not.toContain('writeRoutes');
  expect(await routeNames()).toEqual(['Seafront']);
});

test('a first-generation watch accepts a route too, but it can’t be removed', async () => {
  plugIn('Duck');
  expect(await send('Ridge')).toMatchObject({ phase: 'done' });
  expect(await routeNames()).toEqual(['To the cove', 'Ridge']);
  expect((await readOnWatchNavigation()).waypoints.map(({ name }) => name)).toEqual(['Home']);
  expect(await send('Ridge')).toMatchObject({ phase: 'done', nameOnWatch: 'Ridge' });
  expect(await routeNames()).toEqual(['To the cove', 'Ridge']);
  await expect(removeRouteFromWatch('Ridge')).rejects.toThrow('can’t be taken off an Ambit');
});

test.each<[Codename, string, string[]]>([
  ['Emu', 'Seafront', ['🚴 Gravel', 'Łódź – tou']],
  ['Duck', 'To the cove', ['Gravel', 'Lódz - tour']],
])('on %s, tour stages stay separate, and names keep their letters', async (codename, first, names) => {
  plugIn(codename);
  const stages = ['Tour du Mont 3', 'Tour du Mont 1', 'Tour du Mont 2'];
  for (const stage of stages) {
    const whole = `Tour du Mont Blanc - étape ${stage.slice(-1)}`;
    expect(await send(whole)).toMatchObject({ phase: 'done', routeName: whole, nameOnWatch: stage });
  }
  await send('Tour du Mont Pelvoux - 1');
  await send('🚴 Gravel');
  await send('Łódź – tour');
  expect(await routeNames()).toEqual([first, ...stages, 'Tour du M 1 (2)', ...names]);
});

test('a route that is sent again replaces its earlier copy, even if its name was shortened', async () => {
  plugIn('Emu');
  for (const name of ['Ridge above the lake', 'Ridge above the river', '🚴 Gravel']) await send(name);
  for (const name of ['🚴 Gravel', 'Ridge above the lake', 'Ridge above the river']) await send(name);
  expect(await routeNames()).toEqual(['Seafront', '🚴 Gravel', 'Ridge above the', 'Ridge above (2)']);
  await removeRouteFromWatch('Ridge above the');
  await send('Ridge above the river');
  expect(await routeNames()).toEqual(['Seafront', '🚴 Gravel', 'Ridge above (2)']);
});

const wpt = (name: string, i: number) => `<wpt lat="${45 + i / 100}" lon="6"><name>${name}</name></wpt>`;

test('a route’s own places are sent with its pins, in up to half of the room, and the user is told which were left out', async () => {
  plugIn('Emu');
  const line = [0, 1, 2, 3, 4, 3].map((i) => `<trkpt lat="${45 + i / 100}" lon="6"></trkpt>`);
  const withPlaces = (names: string[]) =>
    withPins(`<gpx>${names.map(wpt).join('')}<trk><trkseg>${line.join('')}</trkseg></trk></gpx>`, 'Huts', 0);
  const reported: RouteUploadProgress[] = [];
  const upload = ({ route, optional }: PinnedRoute, name = route.name) =>
    uploadRoute({ ...route, name }, (progress) => reported.push(progress), '', optional);
  const namesOf = async (route: string) =>
    (await readOnWatchNavigation()).waypoints
      .filter(({ routeName }) => routeName === route)
      .map(({ name }) => name);
  const huts = withPlaces(['Car park', 'Water', 'Hut']);

  await upload(huts);
  expect(reported.at(-1)).toMatchObject({ phase: 'done', fitting: { pins: 1, allPins: 1, leftOut: [] } });
  expect(await namesOf('Huts')).toEqual([
    'Start',
    'Car park',
    'Water',
    'Hut',
    'Turn back 4.5',
    'OK 4.5',
    'End',
  ]);

  const crowd = withPlaces(Array.from({ length: 99 }, (_, i) => `P${i}`));
  for (const [others, names, leftOut] of [
    [3, ['Start', 'Car park', 'Water', 'Hut', 'Turn back 4.5', 'OK 4.5', 'End'], []],
    [1, ['Start', 'Car park', 'Turn back 4.5', 'End'], ['Water', 'Hut']],
  ] as const) {
    await removeRouteFromWatch('Huts');
    for (let other = 0; other < others; other++) await upload(crowd, `Other ${others} ${other}`);
    await upload(huts);
    expect(await namesOf('Huts')).toEqual(names);
    expect(reported.at(-1)).toMatchObject({ phase: 'done', fitting: { allPins: 1, leftOut } });
  }
});

/** A walk of longer and longer loops, with 23 forks. */
function walkWithForks(number: number) {
  const loops = Array.from({ length: 12 }, (_, i) => {
    const [lat, lon] = [45 + number / 5 + i / 100, 6 + (i + 3) / 1000];
    return [
      { lat, lon: 6, ele: null },
      { lat, lon, ele: null },
      { lat: lat + 0.004, lon, ele: null },
      { lat, lon: 6, ele: null },
    ];
  });
  return withPins(pointsToGpx(`Łódź to the coast ${number}`, loops.flat()), '', 0);
}

test.each<Codename>(['Emu', 'Duck'])('%s takes twenty walks with forks, as announced', async (codename) => {
  const watch = plugIn(codename);
  const onWatch = createRoutesOnWatch();
  const reported: RouteUploadProgress[] = [];
  const expected: FittingWaypoints[] = [];
  for (const walk of [...Array.from({ length: 20 }, (_, i) => i + 1), 20]) {
    const pinned = walkWithForks(walk);
    const { route, optional } = pinned;
    await onWatch.refresh();
    expected.push(fittingOnWatch(pinned, onWatch.get()));
    await uploadRoute(route, (progress) => reported.push(progress), '', optional);
  }
  const arrived = reported.flatMap((progress) => (progress.phase === 'done' ? progress.fitting : []));
  expect(arrived).toEqual(expected);
  expect(arrived[2]).toMatchObject({ pins: 23, allPins: 23, givenUp: [] });
  const { waypoints }: Pick<WatchNavigation, 'waypoints'> =
    codename === 'Duck' ? JSON.parse(legacyNavigation(watch.waypoints)) : await readOnWatchNavigation();
  for (let walk = 1; walk <= 20; walk++) {
    const own = waypoints.filter(({ routeName }) => routeName.endsWith(` ${walk}`));
    expect(own.map(({ name }) => name.replace(/ .*/, '')).join(' ')).toMatch(
      /^Start Right Right (Right )?End$/,
    );
  }
});

test.each<Codename>(['Emu', 'Duck'])(
  '%s has room for twenty recorded walks of a thousand points each, slightly simplified',
  async (codename) => {
    plugIn(codename);
    const recorded = (walk: number) =>
      Array.from({ length: 1000 }, (_, i) => ({
        lat: 45 + walk / 5 + i / 8000,
        lon: 6 + 0.01 * Math.sin(i / 80) + (i % 2) * 5e-5,
        ele: null,
      }));
    const upload = (walk: number) =>
      uploadRoute(routeFromGpx(pointsToGpx(`${walk}`, recorded(walk)), ''), () => {});
    for (let walk = 1; walk <= 20; walk++) await upload(walk);
    const { routes } = await readOnWatchNavigation();
    expect(routes).toHaveLength(21);
    expect([...pointsPast(routes[1]!.points, recorded(1), 15)]).not.toContain(-1);
    // A route that has lost points is still recognised.
    await upload(3);
    expect((await routeNames()).toSorted()).toEqual(routes.map(({ name }) => name).toSorted());
  },
);

test('routes with the same name are all kept, and each replaces only its earlier copy when it is sent again', async () => {
  plugIn('Emu');
  const way = (number: number, bend = 0) =>
    [0, 1, 2, 3, 4, 5, 6, 7, 8, 9].map((i) => ({
      lat: 45 + i / 100,
      lon: 6 + (i * number) / 100 + (i === 4 ? bend : 0),
      ele: null,
    }));
  const upload = async (name: string, points: ReturnType<typeof way>, entry = name) => {
    const gpx = pointsToGpx(entry, points);
    const { route, optional } = withPins(gpx, '', 0);
    await uploadRoute({ ...route, name }, () => {}, '', optional, hashText(gpx));
    return (await routeNames()).slice(1);
  };
  for (const number of [1, 2, 3]) await upload('new', way(number));
  expect(await upload('new', way(2))).toEqual(['new', 'new (3)', 'new (2)']);
  // From another screen, or after a bend was moved.
  expect(await upload('new', way(1, 0.002), 'plan')).toEqual(['new (3)', 'new (2)', 'new']);
  // The phone has forgotten what it sent.
  await phone.preferences.removeItem('corvell:routeNames');
  expect(await upload('new', way(3))).toEqual(['new (2)', 'new', 'new (3)']);
  // The route was renamed in the library.
  expect(await upload('Ridge', way(3), 'new')).toEqual(['new (2)', 'new', 'Ridge']);
  // The same route in the opposite direction is a different one.
  expect(await upload('Ridge', way(3).reverse())).toEqual(['new (2)', 'new', 'Ridge', 'Ridge (2)']);
  // So is one with a detour: neither replaces the other by mistake.
  const [top, ...down] = way(3).slice(5);
  const detour = [...way(3).slice(0, 5), top!, { ...top!, lat: top!.lat + 0.006 }, top!, ...down];
  expect(await upload('Ridge', detour)).toEqual(['new (2)', 'new', 'Ridge', 'Ridge (2)', 'Ridge (3)']);
});

test('without a route region, a route leads through its listed waypoints', async () => {
  const place = (name: string, routeName: string, index?: number) => ({
    name,
    routeName,
    lat_e7: (index ?? 0) * 1e7,
    lon_e7: 0,
    index,
  });
  const waypoints = [
    place('C', 'R1 ', 3),
    place('', ''),
    place('A', 'R1', 1),
    place('Alone', 'R2'),
    place('B', 'R1', 2),
    place('Hut', ''),
  ];
  plugIn('Duck').memory.write(270_000, new Uint8Array(32));
  port.control.answerNext('readLegacyNav', JSON.stringify({ waypoints }));
  const read = await readOnWatchNavigation();
  expect(read.waypoints.map(({ name }) => name)).toEqual(['Waypoint', 'Hut', 'Alone']);
  expect(read.routes).toMatchObject([
    { name: 'R1', distanceM: 222_390, points: [{ lat: 1 }, { lat: 2 }, { lat: 3 }] },
  ]);
});

test.each<[Codename, number, number]>([
  ['Emu', 1, 1],
  ['Hoopoe', 0, 0],
])('%s exports everything to one file, if there is anything', async (codename, routeCount, waypointCount) => {
  plugIn(codename);
  const reported: unknown[] = [];
  await exportNavigationToGpx((progress) => reported.push(progress));
  const error = 'The watch has no routes or POIs to export';
  expect(reported.at(-1)).toEqual(
    routeCount ? { phase: 'done', routeCount, waypointCount } : { phase: 'error', error },
  );
  await exportSingleWaypointToGpx({ name: '', routeName: '', lat: 1, lon: 2 });
  expect(phone.fileDialogs.downloads).toHaveLength(routeCount + 1);
  expect(phone.fileDialogs.downloads.at(-1)?.fileName).toBe('waypoint.gpx');
});
