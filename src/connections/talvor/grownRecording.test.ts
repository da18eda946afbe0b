import { afterAll, beforeEach, expect, test } from 'vitest';
import { fitPathForGpx } from '../../library/files/activityFiles.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { on, sharingPhone } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);
beforeEach(() => services.reset());

const ride = generateActivity('ride', 1, { startMs: Date.UTC(2024, 4, 1, 7, 30, 10), minutes: 30 });
const fit = toFit(ride);

const importOn = (phone: TestPhone, file: Uint8Array) =>
  on(phone, async () => {
    await phone.files.writeBytes('/Caches/ride', file);
    expect(await importFitFromPath('/Caches/ride')).toMatchObject({ status: 'imported' });
  });

const recordingsOn = (phone: TestPhone) =>
  on(phone, async () =>
    Promise.all(
      (await getAllActivities()).map(async ({ date, duration_s, distance_m, gpx_path }) => {
        const fitPath = await fitPathForGpx(gpx_path);
        const sizes = [gpx_path, fitPath].map(async (path) =>
          path ? (await phone.files.stat(path))?.size : 0,
        );
        return { date, duration_s, distance_m, sizes: await Promise.all(sizes) };
      }),
    ),
  );

test('a recording that came cut, and whole once it was shared, is whole on all phones', async () => {
  const [own, other] = [await sharingPhone(services), await sharingPhone(services)];
  await importOn(own, fit.slice(0, fit.length / 2));
  for (const phone of [own, other]) await on(phone, runTalvorSync);
  expect(await recordingsOn(other)).toEqual(await recordingsOn(own));
  await own.clock.advance(60_000);
  await importOn(own, fit);
  const whole = await recordingsOn(own);
  for (const phone of [own, other, own, other]) await on(phone, runTalvorSync);
  expect(await recordingsOn(own)).toEqual(whole);
  expect(await recordingsOn(other)).toEqual(whole);
  const late = await sharingPhone(services);
  await on(late, runTalvorSync);
  expect(await recordingsOn(late)).toEqual(whole);
});
