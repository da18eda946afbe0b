import { expect, test } from 'vitest';
import { exchangeWithServer } from '../connections/talvor/exchange.ts';
import { setTalvorSyncCfg } from '../connections/talvor/talvorServer.ts';
import { recordedRun, syncAddress } from '../connections/test/sharingPhones.ts';
import { startServices } from '../connections/test/standInServices.ts';
import { syncBrytonRides } from '../devices/bike/bryton/rideImport.ts';
import { writeGpxFile } from '../library/files/activityFiles.ts';
import { adoptOrphanGpx } from '../library/list/adoptOrphanGpx.ts';
import { getAllActivities, markActivitySynced } from '../library/store/activityStore.ts';
import { installPhone } from '../phone/phone.ts';
import { installTestPhone } from '../phone/test/testPhone.ts';
import { generateActivity } from '../virtual/generator/activities.ts';
import { toPlainGpx } from '../virtual/generator/encodeGpx.ts';
import { phoneWithBikes } from '../virtual/test/phoneWithBikes.ts';
import { isLibraryLost } from './lostLibrary.ts';

test('a lost library gets its activities back from devices and the user’s own server', async () => {
  const services = await startServices();
  const bikes = phoneWithBikes();
  const bringAll = async () => {
    const count = await bikes.during(syncBrytonRides(() => {}));
    await adoptOrphanGpx();
    // The count covers just the rides that the sync brought, not what adoptOrphanGpx added.
    return count;
  };
  services.connect(bikes.phone);
  await setTalvorSyncCfg({ url: syncAddress(services), token: 'secret' });
  expect(await bringAll()).toBe(3);
  await markActivitySynced(recordedRun('20260501T080000'));
  // The recorded run is on no bike device, so the server has to receive it here for the last check
  // to find it.
  await exchangeWithServer();

  const { files, openDatabase } = installTestPhone();
  // The mark says that there was a library. Without it, the empty phone would pass for a new one
  // and isLibraryLost would return false.
  bikes.phone.libraryMark.set();
  installPhone({ ...bikes.phone, files, openDatabase });
  expect(await isLibraryLost(() => {})).toBe(true);
  expect(await bringAll()).toBe(3);
  await exchangeWithServer();
  expect((await getAllActivities()).map(({ id }) => id)).toContain('20260501T080000');
  await services.close();
});

test('a library is lost only when both the database and the tracks are gone', async () => {
  const { libraryMark } = installTestPhone();
  let found = 0;
  const isLost = () => isLibraryLost(() => found++);
  // Nothing is stored, but the mark isn't set either: a fresh phone has lost nothing.
  expect(await isLost()).toBe(false);
  libraryMark.set();
  expect(await isLost()).toBe(true);

  const ride = generateActivity('ride', 1, { startMs: Date.UTC(2026, 5, 1, 8), minutes: 20 });
  await writeGpxFile('20260601T080000', toPlainGpx(ride));
  // The array is filled from left to right, so found is read after isLost has adopted the track
  // and raised it from 0 to 1.
  expect([await isLost(), found]).toEqual([false, 1]);
  expect(await getAllActivities()).toHaveLength(1);
});
