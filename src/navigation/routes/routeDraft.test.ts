import { beforeEach, expect, test } from 'vitest';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import type { VirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import type { WatchPort } from '../../virtual/watch/watchPort.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { listLibrary } from '../routeLibrary.ts';
import { createRouteDraft, type RouteDraft } from './routeDraft.ts';
import { createRoutesOnWatch, type RoutesOnWatchList } from './routesOnWatch.ts';

/** Up and down the same way. */
const points = [0, 1, 2, 1, 0].map((i) => ({ lat: 45 + i / 100, lon: 6, ele: null }));

let phone: TestPhone;
let port: WatchPort;
let plugIn: PhoneWithWatch['plugIn'];
let emu: VirtualWatch;
let onWatch: RoutesOnWatchList;
let draft: RouteDraft;
beforeEach(() => {
  ({ phone, port, plugIn } = phoneWithWatch());
  emu = plugIn('Emu');
  onWatch = createRoutesOnWatch();
  draft = createRouteDraft(onWatch);
});
const names = () => onWatch.get().items?.map(({ name }) => name);
const idle = () => expect.poll(() => onWatch.get().changing).toBeNull();

test('a picked route is saved, gets pins and is sent; after a failure it stays on the screen', async () => {
  await draft.pick();
  expect(draft.get().prepared).toBeNull();
  phone.fileDialogs.give('ridge.gpx', pointsToGpx('Ridge', points));
  await draft.pick();
  expect((await listLibrary()).map(({ name }) => name)).toEqual(['Ridge']);
  expect(draft.get().prepared?.route.waypoints.map(({ name }) => name)).toEqual([
    'Start',
    'Turn back 2.2',
    'OK 2.3',
  ]);

  port.control.failNext('writeRoutes', 'full');
  draft.askToUpload();
  await phone.dialogs.press('Send');
  await idle();
  expect(phone.dialogs.open).toMatchObject({ title: 'Error', message: 'full' });
  expect(draft.get().prepared?.route.name).toBe('Ridge');

  draft.askToUpload();
  await phone.dialogs.press('Send');
  await idle();
  expect(draft.get().prepared).toBeNull();
  await expect.poll(names).toEqual(['Seafront', 'Ridge']);
});

test('no route is removed while another one is being sent', async () => {
  await onWatch.refresh();
  await draft.receive('Handed over', points.slice(0, 1));
  expect(draft.get().prepared).toBeNull();
  await draft.receive('Handed over', points);
  port.control.delay(1000, 'writeRoutes');
  draft.askToUpload();
  await phone.dialogs.press('Send');
  await expect.poll(() => port.control.operations()).toContain('writeRoutes');
  onWatch.askToRemove(onWatch.get().items![0]!);
  await phone.dialogs.press('Remove');
  await phone.clock.advance(1000);
  await idle();
  await expect.poll(names).toEqual(['Seafront', 'Handed over']);
  expect(await listLibrary()).toEqual([]);
});

test('a change applies only to the watch that is shown; then the next watch is shown, and gets routes in its own format', async () => {
  await onWatch.refresh();
  const [seafront] = onWatch.get().items!;
  await draft.receive('Ridge', points);
  port.unplug(emu);
  const duck = plugIn('Duck');
  draft.askToUpload();
  await phone.dialogs.press('Send');
  await idle();
  expect(phone.dialogs.open?.message).toMatch(/^Another watch is connected now \(Suunto Ambit 2\)/);
  await expect.poll(names).toEqual(['To the cove']);
  draft.askToUpload();
  await phone.dialogs.press('Send');
  await idle();
  await expect.poll(names).toEqual(['To the cove', 'Ridge']);

  port.unplug(duck);
  plugIn('Finch');
  onWatch.askToRemove(seafront!);
  await phone.dialogs.press('Remove');
  await idle();
  expect(phone.dialogs.open?.message).toMatch(/^Another watch/);
  await expect.poll(names).toEqual(['Seafront']);
  expect(port.control.operations()).not.toContain('writeRoutes');
});
