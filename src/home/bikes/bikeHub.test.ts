/*
 * Runs the bike hub against virtual devices, a virtual phone and a clock that the tests move by
 * hand. The tests drive the hub as Home would, by starting it or calling its actions, and then
 * check the two stores, the dialogs and what reached the device or the library. Each test gets a
 * new hub and new stores, and those that start detection stop it at the end.
 */
import { beforeEach, expect, test } from 'vitest';
import { createStore } from '../../base/store.ts';
import { getKnownMagene, getProfileSyncMode } from '../../devices/bike/bikePreferences.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import { intervalsApi, saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { type PhoneWithBikes, phoneWithBikes } from '../../virtual/test/phoneWithBikes.ts';
import { type HomeStore, initialHomeState } from '../homeState.ts';
import { type BikeHub, createBikeHub } from './bikeHub.ts';

let bikes: PhoneWithBikes;
let home: HomeStore;
let hub: BikeHub;

// The virtual phone has to exist before the credentials are saved and the answer is set up, and
// the hub is created last, on that phone's clock.
beforeEach(async () => {
  bikes = phoneWithBikes();
  await saveIntervalsIcuCredentials('i1', 'key');
  const sportSettings = [{ id: 1, types: ['Ride'], ftp: 238, lthr: 162, max_hr: 185 }];
  bikes.phone.http.answer(intervalsApi(), { json: { sportSettings, icu_weight: 66.1, sex: 'M' } });
  home = createStore(initialHomeState);
  hub = createBikeHub(home, bikes.phone.clock);
});

/**
 * The clock counts in milliseconds. Detection repeats every 4000 ms, so pass(5) covers at least
 * one round, while pass(1) is enough after start(), which detects at once.
 */
const pass = (seconds: number) => bikes.phone.clock.advance(seconds * 1000);

test('a Bryton is noticed, and its profile is asked about once and synced from then on', async () => {
  const { bryton, phone } = bikes;
  const stop = hub.start();
  await pass(1);
  expect(home.get().hasBryton).toBe(true);
  expect(phone.dialogs.open).toMatchObject({ title: 'Sync the Bryton profile?', dismissable: false });
  // The FTP of 238 comes straight from the answer set up above. It has no MAP, so the 317 has to
  // be worked out from the other values.
  expect(phone.dialogs.open?.message).toContain(
    'FTP (W): 225 → 238\nMAP (W): 290 → 317\nGender: Female → Male',
  );
  await phone.dialogs.press('Yes, keep in sync');
  await pass(1);
  expect(bryton.limits().ftp).toBe(238);

  // The absence has to last until a detection notices it; only then is the profile checked again
  // at the next connection.
  bryton.unplug();
  await pass(5);
  expect(home.get().hasBryton).toBe(false);
  const sportSettings = [{ id: 1, types: ['Ride'], ftp: 240 }];
  phone.http.answer(intervalsApi(), { json: { sportSettings } });
  bryton.plugIn();
  await pass(5);
  expect(bryton.limits().ftp).toBe(240);
  // Still one dialog after two syncs: the second change, from 238 to 240, was written without
  // asking.
  expect(phone.dialogs.alerts).toHaveLength(1);
  stop();
});

test('a Bryton that is plugged in again shows the result of its last import only if that failed', async () => {
  const { bryton, during } = bikes;
  const stop = hub.start();
  await pass(1);
  // Both waits are needed: the result is cleared when detection sees the plugged state change, so
  // a quick unplug and replug between two rounds would go unnoticed.
  const plugInAgain = async () => {
    bryton.unplug();
    await pass(5);
    bryton.plugIn();
    await pass(5);
  };
  await during(hub.bryton.syncBryton());
  expect(hub.state.get().brytonRides).toMatchObject({ phase: 'done', newCount: 3 });
  await plugInAgain();
  expect(hub.state.get().brytonRides).toBeNull();

  // Importing without the cable makes the import fail, and that failure has to survive the same
  // steps that cleared the successful result.
  bryton.unplug();
  await during(hub.bryton.syncBryton());
  await plugInAgain();
  expect(hub.state.get().brytonRides).toMatchObject({
    phase: 'error',
    error: expect.stringContaining('Sync again'),
  });
  stop();
});

test('a Bryton is shown next to a watch', async () => {
  // The watch is set by hand, and detection must change only hasBryton and leave deviceKind alone.
  home.set({ status: 'connected', deviceKind: 'ambit' });
  const stop = hub.start();
  await pass(5);
  expect(home.get()).toMatchObject({ deviceKind: 'ambit', hasBryton: true });
  stop();
});

test('a Magene is found, linked and read, and failures are shown', async () => {
  const { magene, phone, during } = bikes;
  // With the device off, the search ends without a hit. The action must be empty again afterwards,
  // or the second search would be refused.
  magene.switchOff();
  await during(hub.magene.scanMagene());
  expect(hub.state.get()).toMatchObject({ magene: null, mageneAction: '' });
  expect(hub.state.get().mageneText).toMatch(/^No Magene found/);

  magene.switchOn();
  // One call covers both steps: a successful search goes on to connect, which is why the battery
  // and firmware are already there.
  await during(hub.magene.scanMagene());
  const known = { address: magene.address, name: 'C406-0123' };
  expect(hub.state.get()).toMatchObject({
    magene: known,
    mageneStatus: { battery: 76, firmware: '1.42' },
    mageneText: '',
  });
  expect(await getKnownMagene()).toEqual(known);
  // Refusing is remembered as the manual mode.
  await phone.dialogs.press('No, I’ll do it myself');
  expect(await getProfileSyncMode()).toBe('manual');

  await during(hub.magene.syncMagene());
  expect(hub.state.get().mageneText).toBe('2 new activities — open Activities to see them.');
  expect(await getAllActivities()).toHaveLength(2);
  // The second import finds the same rides, so it reports nothing new.
  await during(hub.magene.syncMagene());
  expect(hub.state.get().mageneText).toBe('All activities are already in your library.');
  // A failed import leaves both a text and an error phase; the phase is what colours the text on
  // the card.
  magene.switchOff();
  await during(hub.magene.syncMagene());
  expect(hub.state.get()).toMatchObject({
    mageneText: 'The C406 does not answer — wake the C406 and keep it close.',
    mageneRides: { phase: 'error' },
  });

  // Connecting again removes what the failed import left behind, because every action starts by
  // clearing the text and the rides.
  magene.switchOn();
  await during(hub.magene.connectMagene(known));
  expect(hub.state.get()).toMatchObject({ mageneText: '', mageneRides: null });

  await hub.magene.forgetMagene();
  expect(hub.state.get()).toMatchObject({ magene: null, mageneText: '' });
  expect(await getKnownMagene()).toBeNull();
});
