import { expect, test } from 'vitest';
import { writeGpxFile } from '../library/files/activityFiles.ts';
import { getAllActivities } from '../library/store/activityStore.ts';
import { installTestPhone } from '../phone/test/testPhone.ts';
import { generateActivity } from '../virtual/generator/activities.ts';
import { toPlainGpx } from '../virtual/generator/encodeGpx.ts';
import { isLibraryLost } from './lostLibrary.ts';

test('a library is lost when neither the database nor the tracks are there any more', async () => {
  const { libraryMark } = installTestPhone();
  let found = 0;
  const isLost = () => isLibraryLost(() => found++);
  expect(await isLost()).toBe(false);
  libraryMark.set();
  expect(await isLost()).toBe(true);

  const ride = generateActivity('ride', 1, { startMs: Date.UTC(2026, 5, 1, 8), minutes: 20 });
  await writeGpxFile('20260601T080000', toPlainGpx(ride));
  expect([await isLost(), found]).toEqual([false, 1]);
  expect(await getAllActivities()).toHaveLength(1);
});
