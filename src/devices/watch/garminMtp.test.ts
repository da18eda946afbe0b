/*
 * Breaks off an import from a virtual Garmin watch while it copies, then imports again and checks
 * the counts and the leftover files.
 */
import { expect, test, vi } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { createMtpWatch } from '../../virtual/garmin/mtpWatch.ts';
import { importFromWatch } from './garminMtp.ts';

test('a cable pulled in the middle is told, and the next import brings the rest, once', async () => {
  const phone = installTestPhone();
  const watch = createMtpWatch();
  phone.native.modules.GarminMtp = watch.module;
  watch.plugIn();
  // Slow copies leave time to pull the cable between two steps of the clock.
  watch.control.delay(1000, 'copy');
  const broken = importFromWatch();
  await vi.waitUntil(async () => {
    await phone.clock.advance(500);
    return watch.control.operations().filter((name) => name === 'copy').length === 3;
  });
  watch.unplug();
  await expect(broken).rejects.toThrow('No Garmin watch is attached');

  watch.plugIn();
  watch.control.delay(0, 'copy');
  // Two imports started together must give equal counts.
  const [counts, same] = await Promise.all([importFromWatch(), importFromWatch()]);
  expect(same).toEqual(counts);
  expect(counts).toMatchObject({ onWatch: 6, exists: 0 });
  expect(counts.skipped).toBeGreaterThan(0);
  // Neither the broken import nor the finished ones may leave temporary files behind.
  expect(await phone.files.list(phone.files.caches)).toEqual([]);
});
