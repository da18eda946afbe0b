import { beforeEach, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { quickTrack } from '../formats/quickTrack.ts';
import { loadThumbnail } from './thumbnails.ts';

const gpx = (count: number) =>
  Array.from({ length: count }, (_, at) => `<trkpt lat="${at / 100}" lon="2.5"/>`).join('');
const places = (count: number) => quickTrack(gpx(count)).map(({ lat }) => Math.round(lat * 100));

test('thins a long track to 200 points and keeps its ends', () => {
  expect(places(200)).toHaveLength(200);
  const thinned = places(1000);
  expect([thinned.length, ...thinned.slice(0, 4), ...thinned.slice(-2)]).toEqual([
    200, 0, 5, 10, 15, 994, 999,
  ]);
  expect(new Set(places(201)).size).toBe(200);
  expect(places(201)).not.toContain(100);
});

test('reads the same points as the map and the summary, and no impossible ones', () => {
  const text = `<x:trkpt lat='1' lon="2"/><x:trkpt lat="" lon="2"/><x:trkpt lat="0" lon="0"/>
    <!-- <x:trkpt lat="9" lon="9"/> --><x:trkpt lat="91" lon="2"/><x:trkpt lat="3" lon="13e7140279077"/><x:trkpt lat="1" lon="2"`;
  expect(quickTrack(text)).toEqual([{ lat: 1, lon: 2 }]);
});

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

test('a track is read once, and not at all for a card that is gone', async () => {
  const read: string[] = [];
  phone.files.fail = (operation, path) => {
    if (operation === 'readText') read.push(path);
    return false;
  };
  await phone.files.writeText('/a.gpx', gpx(3));
  await phone.files.writeText('/b.gpx', gpx(4));
  await phone.preferences.setItem('thumb_v1:/a.gpx', 'damaged');
  const tracks = await Promise.all([
    loadThumbnail('/b.gpx', () => false),
    loadThumbnail('/a.gpx', () => true),
    loadThumbnail('/a.gpx', () => true),
    loadThumbnail('/missing.gpx', () => true),
  ]);
  expect(tracks.map(({ length }) => length)).toEqual([0, 3, 3, 0]);
  expect(read).toEqual(['/a.gpx', '/missing.gpx']);
  expect(JSON.parse((await phone.preferences.getItem('thumb_v1:/a.gpx')) ?? '')).toHaveLength(3);
  expect(await loadThumbnail('/b.gpx', () => true)).toHaveLength(4);
});
