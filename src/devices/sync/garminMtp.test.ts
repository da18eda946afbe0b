import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { createMtpWatch } from '../../virtual/garmin/mtpWatch.ts';
import { importFromWatch } from './garminMtp.ts';

test('a cable pulled in the middle is told, and the next import brings the rest, once', async () => {
  const phone = installTestPhone();
  const watch = createMtpWatch();
  phone.native.modules.GarminMtp = watch.module;
  watch.plugIn();
  let copies = 0;
  phone.files.fail = (operation, path) => {
    if (operation === 'writeBytes' && path.startsWith(phone.files.caches) && ++copies === 3) watch.unplug();
    return false;
  };
  await expect(importFromWatch()).rejects.toThrow('No Garmin watch is plugged in');

  watch.plugIn();
  const [counts, same] = await Promise.all([importFromWatch(), importFromWatch()]);
  expect(same).toEqual(counts);
  expect(counts).toMatchObject({ onWatch: 6, exists: 0 });
  expect(counts.skipped).toBeGreaterThan(0);
  expect(await phone.files.list(phone.files.caches)).toEqual([]);
});
