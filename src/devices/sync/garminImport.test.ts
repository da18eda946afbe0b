import { expect, test } from 'vitest';
import { deleteGpxFile, listGpxFiles } from '../../library/files/activityFiles.ts';
import type { SyncProgress } from '../../library/import/syncProgress.ts';
import { textHash } from '../../library/store/activityUid.ts';
import { deleteActivity } from '../../library/store/deletedActivities.ts';
import { fileNameOf } from '../../phone/files.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { createHandheld } from '../../virtual/garmin/handheld.ts';
import { connect } from '../garmin/garminStorage.ts';
import { syncGarminActivities, withTrackName } from './garminImport.ts';

test('a damaged file is left out, a pulled cable is told, and the next time brings the rest but nothing deleted', async () => {
  const phone = installTestPhone();
  const handheld = createHandheld();
  phone.native.modules.GarminModule = handheld.module;
  const sync = async (onProgress = (_: SyncProgress) => {}) => {
    handheld.plugIn();
    let last: SyncProgress | undefined;
    await syncGarminActivities(await connect(), (progress) => {
      last = progress;
      onProgress(progress);
    });
    return last;
  };
  expect(
    await sync(({ current }) => {
      if (current === 1) handheld.unplug();
    }),
  ).toMatchObject({ phase: 'error', newCount: 1, error: 'No Garmin device is attached' });
  phone.files.fail = (operation) => operation === 'writeText';
  expect(await sync()).toMatchObject({
    phase: 'error',
    newCount: 0,
    error: expect.stringContaining('stored'),
  });
  phone.files.fail = false;
  handheld.control.failNext('readActivityFile', 'damaged');
  expect(await sync()).toMatchObject({ phase: 'done', newCount: handheld.trackCount() - 1 });

  const [track] = await listGpxFiles();
  await deleteGpxFile(track!);
  await deleteActivity(fileNameOf(track!).replace('.gpx', ''));
  expect(await sync()).toMatchObject({ phase: 'done', newCount: 0 });
});

test.each([
  ['its name', '<trk>\n <name>Run</name><trkseg>', '<trk>\n <name>Hiking</name><trkseg>'],
  ['no name', '<trk><trkseg>', '<trk><name>Hiking</name><trkseg>'],
  ['attributes', '<trk n="1"><name>$&</name>', '<trk n="1"><name>Hiking</name>'],
  [
    'a name on the second track only',
    '<trk><a/></trk><trk><name>x</name>',
    '<trk><a/></trk><trk><name>Hiking</name>',
  ],
  ['no track', '<trkseg><name>x</name>', '<trkseg><name>x</name>'],
])('a track with %s is told as a hike', (_, gpx, expected) =>
  expect(withTrackName(gpx, 'Hiking')).toBe(expected),
);

test('a file without a time is known by its text', () => {
  expect(textHash('abc')).toBe((96354).toString(36));
  // Adds up to the one number that has no positive counterpart in 32 bits.
  expect(textHash('polygenelubricants')).toBe((2147483648).toString(36));
});
