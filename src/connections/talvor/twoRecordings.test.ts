import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { fitPathForGpx } from '../../library/files/activityFiles.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { seeded } from '../../virtual/generator/random.ts';
import { inNewPage, on, sharingPhone } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);
beforeEach(() => services.reset());

const startMs = Date.UTC(2024, 4, 1, 7, 30, 10);
const ride = generateActivity('ride', 1, { startMs, minutes: 30 });

const importOn = (phone: TestPhone, file: Uint8Array | string) =>
  on(phone, async () => {
    await (typeof file === 'string'
      ? phone.files.writeText('/Caches/ride', file)
      : phone.files.writeBytes('/Caches/ride', file));
    expect(await importFitFromPath('/Caches/ride')).toMatchObject({ status: 'imported' });
  });

/** The one activity of a phone, with all that belongs to it. */
const recordingOn = (phone: TestPhone) =>
  on(phone, async () => {
    const [row, ...others] = await getAllActivities();
    expect(others).toEqual([]);
    const { date, duration_s, distance_m, gpx_path } = row!;
    const fitPath = await fitPathForGpx(gpx_path);
    return {
      figures: { date, duration_s, distance_m },
      gpx: await phone.files.readText(gpx_path),
      fit: fitPath && (await phone.files.readBytes(fitPath)),
    };
  });

describe.each([
  ['a GPX of the same ride', toPlainGpx(ride)],
  [
    'what another device recorded',
    toPlainGpx(generateActivity('ride', 2, { startMs: startMs + 20_000, minutes: 29 })),
  ],
])('a ride off a bike computer on one phone, and %s on another', (_, gpx) => {
  test.each(Array.from({ length: 12 }, (_, at) => at))(
    'in whatever order they sync, and whatever breaks off: run %s',
    async (run) => {
      const { next: chance, pick } = seeded(`recordings ${run}`);
      const [rich, poor, fresh] = [
        await sharingPhone(services),
        await sharingPhone(services),
        await sharingPhone(services),
      ];
      await importOn(rich, toFit(ride));
      await importOn(poor, gpx);
      const [whole, lesser] = [await recordingOn(rich), await recordingOn(poor)];
      const sync = (phone: TestPhone, mishap = { closesAfter: Number.POSITIVE_INFINITY, losesAnswer: 0 }) =>
        inNewPage(phone, runTalvorSync, mishap);
      for (let step = 0; step < 8; step++) {
        const closesAfter = chance() < 0.4 ? Math.floor(chance() * 25) : Number.POSITIVE_INFINITY;
        await sync(pick([rich, poor, fresh]), {
          closesAfter,
          losesAnswer: chance() < 0.3 ? Math.ceil(chance() * 7) : 0,
        });
      }
      for (const phone of [rich, poor, fresh, rich, poor, fresh]) expect(await sync(phone)).toBe(true);
      expect(await recordingOn(rich)).toEqual(whole);
      expect(await recordingOn(poor)).toEqual(lesser);
      expect(await recordingOn(fresh)).toEqual(whole);
      const late = await sharingPhone(services);
      await sync(late);
      expect(await recordingOn(late)).toEqual(whole);
    },
  );
});
