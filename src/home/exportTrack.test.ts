/*
 * Exports a track of one point and checks the file name that reaches Downloads.
 */
import { expect, test } from 'vitest';
import { createStore } from '../base/store.ts';
import { installTestPhone } from '../phone/test/testPhone.ts';
import { handleExportDedozevTrack } from './exportTrack.ts';
import { initialHomeState } from './homeState.ts';

test("the watch's time format doesn't put folders into the file's name", async () => {
  const phone = installTestPhone();
  // The escaped backslash is a single character. It, the slashes, the colons and the dot each
  // become “-”, while the space stays.
  const points = [{ time: '03/06\\2024 09:00:01.5', lat: 46.2, lon: 6.1, elapsedMs: 1000 }];
  const deviceLog = { deviceName: 'Dedozev', serial: '1', points };
  await handleExportDedozevTrack(createStore({ ...initialHomeState, deviceLog }), phone.clock);
  expect(phone.fileDialogs.downloads).toMatchObject([{ fileName: 'dedozev_03-06-2024 09-00-01-5.gpx' }]);
});
