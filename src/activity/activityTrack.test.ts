/*
 * Checks the replay track made from small GPX files on a test phone, first with times and then
 * without.
 */
import { expect, test } from 'vitest';
import { installTestPhone } from '../phone/test/testPhone.ts';
import { readActivityFile } from './activityTrack.ts';

test('the replay runs to the last point, skips pauses, and keeps its pace through a tunnel', async () => {
  const phone = installTestPhone();
  const place = (second: number, latitude: number) =>
    `<trkpt lat="${latitude}" lon="5"><time>${new Date(Date.UTC(2026, 4, 1) + second * 1000).toISOString()}</time></trkpt>`;
  const riding = Array.from({ length: 100 }, (_, second) => place(second, 45 + second / 10_000));
  // This step takes 3901 s for about 11 m. That exceeds the pause limit of about 201 s (5 × 4100 s
  // / 102 points), so it shrinks to one second: 99 becomes 100.
  const afterPause = place(4000, 45.01);
  // These 100 s are below that limit and cover about 1.1 km, so they count in full: 100 becomes
  // 200.
  const afterTunnel = place(4100, 45.02);
  await phone.files.writeText(
    '/a.gpx',
    `<gpx><trk><trkseg>${[...riding, afterPause, afterTunnel].join('')}</trkseg></trk></gpx>`,
  );
  const { track } = await readActivityFile({ gpx_path: '/a.gpx', duration_s: 9999 });
  expect([...track!.points.t.slice(-3)]).toEqual([99, 100, 200]);
  expect(track!.maxVal).toBe(200);
});

test('the screen shows the distance from the list when the track has none of its own', async () => {
  const phone = installTestPhone();
  const points = ['45', '45.01'].map((lat) => `<trkpt lat="${lat}" lon="5"></trkpt>`);
  await phone.files.writeText('/a.gpx', `<gpx><trk><trkseg>${points.join('')}</trkseg></trk></gpx>`);
  // The two positions are about 1.1 km apart, so 1000 can only come from the list.
  const { summary, track } = await readActivityFile({
    gpx_path: '/a.gpx',
    duration_s: 600,
    distance_m: 1000,
  });
  expect(summary?.distanceM).toBe(1000);
  expect(track).toMatchObject({ mode: 'distance', maxVal: 1000 });
});
