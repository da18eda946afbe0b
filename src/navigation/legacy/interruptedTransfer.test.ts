/*
 * Cuts the link in the middle of a job and checks what the virtual watch holds once it is plugged
 * in again. A route goes out with its line first and its waypoints second, while a restore writes
 * places first and routes second, so the operation named in a cut decides which half is already
 * there. The next job with the watch has to write the missing half, and a plain read is enough to
 * trigger that.
 */
import { beforeEach, expect, test } from 'vitest';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import type { VirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import { createNavBackup, listNavBackups, restoreNavBackup } from '../backup/navBackups.ts';
import { readOnWatchPois } from '../pois/readPois.ts';
import { uploadRoute } from '../routes/changeRoutes.ts';
import { readOnWatchNavigation } from '../routes/navigationOnWatch.ts';

let { phone, port, plugIn }: PhoneWithWatch = {} as PhoneWithWatch;
let watch: VirtualWatch;
beforeEach(() => {
  ({ phone, port, plugIn } = phoneWithWatch());
  watch = plugIn('Duck', { logs: [] });
});

const ridge = {
  name: 'Ridge',
  points: [0, 1, 2].map((i) => ({ lat: 45 + i / 1000, lon: 6, alt: null })),
  waypoints: ['Start', 'End'].map((name, i) => ({ lat: 45 + i / 500, lon: 6, name, pointIndex: i })),
  distanceM: 222,
  ascentM: 0,
  descentM: 0,
  timestampSec: 0,
};

async function send(route = ridge): Promise<string> {
  let error = '';
  await uploadRoute(route, (progress) => {
    if (progress.phase === 'error') error = progress.error;
  });
  return error;
}

/** Pulls the cable when that write begins. */
async function cutAt<T>(operation: string, work: () => Promise<T>): Promise<T | string> {
  // Earlier calls are cleared because the loop below would otherwise take an old write of the same
  // name for the one to cut.
  port.control.calls.length = 0;
  port.control.delay(10);
  // The rejection is turned into its message at once, so it can't go unhandled while the clock is
  // still being advanced.
  const outcome = work().catch((error): string => error.message);
  while (!port.control.operations().includes(operation)) await phone.clock.advance(5);
  port.unplug(watch);
  await phone.clock.advance(1000);
  port.control.delay(0);
  return outcome;
}

/**
 * Route names, the names of the places outside routes, and the number of 48-byte records in the
 * watch's memory. A route's own waypoints show only in that number: Home, Start and End make 3.
 */
const held = async () => {
  const { routes, waypoints } = await readOnWatchNavigation();
  const places = watch.waypoints.length / 48;
  return [routes.map(({ name }) => name).join(), waypoints.map(({ name }) => name).join(), places];
};

test.each([
  ['before its line was there', 'writeLegacyRegion', 'To the cove', 1],
  ['before its waypoints were', 'writeLegacyWaypoints', 'To the cove,Ridge', 3],
])('a route that was cut off %s is there as a whole or not at all', async (_, operation, routes, places) => {
  expect(await cutAt(operation, send)).toMatch(/^The link to the watch broke off/);
  // In the first case the watch still holds the old state, so nothing is written. In the second
  // the line is there and the waypoints are missing, so the read in `held` adds them.
  port.plugIn(watch);
  expect(await held()).toEqual([routes, 'Home', places]);
  expect(await send()).toBe('');
  expect(await held()).toEqual(['To the cove,Ridge', 'Home', 3]);
});

test('a restore that was cut off between places and routes is finished, unless the watch has changed since', async () => {
  await createNavBackup();
  const [backup] = await listNavBackups();
  await phone.clock.advance(1000);
  await send();
  const restore = () => restoreNavBackup(backup!.prefix);
  expect(await cutAt('writeLegacyRegion', restore)).toMatch(/^The link to the watch broke off/);
  expect(watch.waypoints.length / 48).toBe(1);
  port.plugIn(watch);
  await readOnWatchPois();
  expect(await held()).toEqual(['To the cove', 'Home', 1]);

  await send();
  await cutAt('writeLegacyRegion', restore);
  const byHand = watch.waypoints.slice();
  // Home becomes Dome, a place in neither stored state. That alone stops the rest of the restore,
  // and Ridge stays among the routes.
  byHand[0] = 'D'.charCodeAt(0);
  watch.waypoints = byHand;
  port.plugIn(watch);
  expect(await held()).toEqual(['To the cove,Ridge', 'Dome', 1]);
});

test('what was begun on one watch is not written to another', async () => {
  await cutAt('writeLegacyWaypoints', send);
  const other = plugIn('Duck', { logs: [] });
  await readOnWatchNavigation();
  // The one write counted is the one that was cut off; the second watch got none.
  expect(port.control.operations().filter((name) => name === 'writeLegacyWaypoints')).toHaveLength(1);
  port.unplug(other);
  port.plugIn(watch);
  expect(await held()).toEqual(['To the cove,Ridge', 'Home', 3]);
});
