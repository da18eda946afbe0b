import { expect, test } from 'vitest';
import { setKnownMagene } from '../../devices/bike/bikePreferences.ts';
import { connect, type GarminVolume } from '../../devices/garmin/garminStorage.ts';
import { cardsOf } from '../../devices/garmin/linkedGarmin.ts';
import { createHandheld } from '../../virtual/garmin/handheld.ts';
import { gpsmap as gpsmap66 } from '../../virtual/garmin/handheldContents.ts';
import { firstVolumeOf, joinedHandhelds } from '../../virtual/garmin/handhelds.ts';
import { phoneWithBikes } from '../../virtual/test/phoneWithBikes.ts';
import { type GpxRoute, parseRouteGpx } from '../gpxRoute.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { createDeviceSending } from './deviceSending.ts';

/** A bend every 200 m, for 600 km. */
const POINTS = 30_000;
const road = Array.from({ length: POINTS }, (_, i) => ({
  lat: 44 + (i * 1.5) / POINTS,
  lon: 6 + 0.4 * Math.sin(i / 900) + 0.003 * Math.sin(i / 12),
  ele: null,
}));

/** The greatest distance between the road and the line, in metres. */
function worstOffM(line: readonly { lat: number; lon: number }[]): number {
  const east = 111_195 * Math.cos((44.7 * Math.PI) / 180);
  const at = ({ lat, lon }: { lat: number; lon: number }) => [lon * east, lat * 111_195] as const;
  let worst = 0;
  let leg = 0;
  for (const place of road) {
    const [x, y] = at(place);
    let least = Number.POSITIVE_INFINITY;
    for (let next = leg; next < Math.min(leg + 4, line.length - 1); next++) {
      const [[ax, ay], [bx, by]] = [at(line[next]!), at(line[next + 1]!)];
      const along = ((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / ((bx - ax) ** 2 + (by - ay) ** 2 || 1);
      const part = Math.max(0, Math.min(1, along));
      const off = Math.hypot(x - ax - part * (bx - ax), y - ay - part * (by - ay));
      if (off < least) [least, leg] = [off, next];
    }
    worst = Math.max(worst, least);
  }
  return worst;
}

test('each bike computer gets as much of a long winding road as it can hold, under its full name', async () => {
  const { bryton, magene, during } = phoneWithBikes();
  await setKnownMagene({ address: magene.address, name: 'C406' });
  const bikes = createDeviceSending();
  await bikes.findBikes();
  const route = { name: 'Tour du Mont Blanc - étape 1', source: pointsToGpx('Road', road) };
  await bikes.toBryton(route);
  expect(bikes.get().outcome?.text).toContain('“Tour du Mont Blanc - étape 1” is on the Bryton');
  await during(bikes.toMagene(bikes.get().magene!, route));
  expect(bikes.get().outcome).toMatchObject({ isDone: true });
  const [onBryton, onMagene] = [bryton, magene].map((bike) =>
    bike.contents().find((content) => content.kind === 'route'),
  );
  expect(onBryton!.line.length).toBeLessThanOrEqual(2500);
  expect(worstOffM(onBryton!.line)).toBeLessThan(40);
  expect(onMagene!.line.length).toBeLessThanOrEqual(12_751);
  expect(worstOffM(onMagene!.line)).toBeLessThan(5);
});

test('checking for bike computers reports only changes', async () => {
  const { bryton } = phoneWithBikes();
  const bikes = createDeviceSending();
  let changes = 0;
  bikes.subscribe(() => changes++);
  for (let time = 0; time < 2; time++) await bikes.findBikes();
  expect([bikes.get().hasBryton, changes]).toEqual([true, 1]);
  bryton.unplug();
  await bikes.findBikes();
  expect([bikes.get().hasBryton, changes]).toEqual([false, 2]);
});

test('a handheld gets as much of a route as its model shows, on its own card and under the route’s name', async () => {
  const { phone } = phoneWithBikes();
  const etrex = createHandheld();
  const gpsmap = createHandheld({ model: gpsmap66, firstVolume: firstVolumeOf(1) });
  const handhelds = joinedHandhelds([etrex, gpsmap]);
  phone.native.modules.GarminModule = handhelds;
  etrex.plugIn();
  gpsmap.plugIn();
  const sender = createDeviceSending();
  const cards = cardsOf(await connect());
  expect(cards.map(({ name }) => name)).toEqual(['eTrex 32x', 'GPSMAP 66s']);
  for (const card of cards) {
    await sender.toCard(card, { name: 'Col: 1/2', source: pointsToGpx('Road', road) });
    expect(sender.get().outcome).toMatchObject({
      text: expect.stringMatching(/“Col_ 1_2\.gpx” .* reduced from 30,000 to/),
      isDone: true,
    });
  }
  const lines = [etrex, gpsmap].map(({ state }) => parseRouteGpx(state.folders[1]!['Col_ 1_2.gpx']!, ''));
  expect(lines.map(({ name, points }) => [name, points.length])).toEqual([
    ['Col: 1/2', 10_000],
    ['Col: 1/2', 20_000],
  ]);
  const [{ points }] = lines as [GpxRoute];
  expect(worstOffM(points)).toBeLessThan(5);
});

test('the cards of several handhelds can be told apart', () => {
  const none = { activityPath: '', firmwareVersion: '' };
  const device = (volumeIndex: number, model: string) => ({
    ...none,
    ...{ volumeIndex, model, hasGarminDeviceXml: true },
  });
  const card = (volumeIndex: number, more: { holder?: number; label?: string }) => ({
    ...none,
    ...{ volumeIndex, model: '', hasGarminDeviceXml: false, ...more },
  });
  const namesOf = (...volumes: GarminVolume[]) =>
    cardsOf({ volumes, hasSdCard: true }).map(({ name }) => name);
  const [one, other] = [device(1, 'eTrex 32x'), device(2, 'eTrex 32x')];
  expect(namesOf(one, card(3, {}), card(4, {}))).toEqual(['eTrex 32x']);
  expect(namesOf(one, other, card(3, { holder: 1 }), card(4, { holder: 2 }))).toEqual([
    'eTrex 32x',
    'eTrex 32x (2)',
  ]);
  expect(namesOf(one, other, card(3, { holder: 1 }), card(4, { label: 'MAPS' }), card(5, {}))).toEqual([
    'eTrex 32x',
    'Memory card MAPS',
    'Memory card 3',
  ]);
});

test('a route for one handheld’s card isn’t written to another handheld’s card', async () => {
  const { phone } = phoneWithBikes();
  const first = createHandheld();
  const second = createHandheld({ firstVolume: firstVolumeOf(1) });
  phone.native.modules.GarminModule = joinedHandhelds([first, second]);
  first.plugIn();
  const card = cardsOf(await connect())[0]!;
  first.unplug();
  second.plugIn();
  const sender = createDeviceSending();
  await sender.toCard(card, { name: 'Ridge', source: pointsToGpx('Ridge', road.slice(0, 9)) });
  expect(sender.get().outcome).toMatchObject({ isDone: false });
  expect(second.state.folders.slice(1)).toEqual([{}, {}]);
});
