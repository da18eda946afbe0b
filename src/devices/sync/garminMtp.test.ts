/*
 * Imports from a virtual watch into a test phone, once with more files than the first list holds,
 * and once with the cable pulled on the way. The watch's module stands in for the phone's native
 * one. Both tests import a second time, because files that were read must be remembered.
 */
import { expect, test } from 'vitest';
import { getAllActivities } from '../../library/store/activityStore.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { createMtpWatch } from '../../virtual/garmin/mtpWatch.ts';
import { importFromWatch, importProgress } from './garminMtp.ts';

test('all activities are imported, however many there are, and the next import reads none of them again', async () => {
  const phone = installTestPhone();
  const watch = createMtpWatch();
  phone.native.modules.GarminMtp = watch.module;
  watch.plugIn();
  // With the 6 files that the watch starts with, this makes 23, so the limit of 5 doubles to 10,
  // 20 and 40 until a list is shorter than asked.
  for (let i = 0; i < 17; i++) watch.record('run');
  const reports: string[] = [];
  const counts = await importFromWatch(5, (counts) => reports.push(importProgress(counts)));
  // Two were recorded indoors.
  expect(counts).toEqual({
    onWatch: 23,
    imported: 21,
    exists: 0,
    deleted: 0,
    junk: 0,
    trackless: 2,
    failed: 0,
    skipped: 0,
  });
  expect(await getAllActivities()).toHaveLength(21);
  expect(reports).toHaveLength(23);
  expect(reports[0]).toBe('1 added, 0 already here');
  expect(await importFromWatch(5)).toMatchObject({ imported: 0, skipped: 23 });
  // Skipped files are recognised by name before they are copied, so the second import adds no
  // copies.
  expect(watch.control.operations().filter((name) => name === 'copy')).toHaveLength(23);
});

test('a cable pulled during an import is reported, and the next import brings the rest, once', async () => {
  const phone = installTestPhone();
  const watch = createMtpWatch();
  phone.native.modules.GarminMtp = watch.module;
  watch.plugIn();
  let copies = 0;
  phone.files.fail = (operation, path) => {
    if (operation === 'writeBytes' && path.startsWith(phone.files.caches) && ++copies === 3) watch.unplug();
    return false;
  };
  await expect(importFromWatch()).rejects.toThrow('unplugged too early');

  watch.plugIn();
  const [counts, same] = await Promise.all([importFromWatch(), importFromWatch()]);
  expect(same).toEqual(counts);
  expect(counts).toMatchObject({ onWatch: 6, exists: 0 });
  // Names are remembered after each file, not at the end, so those read before the cable was
  // pulled count here.
  expect(counts.skipped).toBeGreaterThan(0);
  expect(await phone.files.list(phone.files.caches)).toEqual([]);
});
