import { expect, test } from 'vitest';
import { getDeviceInfo } from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import type { Codename } from '../../virtual/watch/models.ts';
import { createPoiBoard } from './poiBoard.ts';

test('after a failed read the last list stays, and a place that couldn’t be sent stays in the file’s list', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const board = createPoiBoard();
  const names = () => board.get().items?.map(({ name }) => name);
  await board.refresh();
  expect(board.get()).toMatchObject({ items: null, isReading: false, readError: /^No watch is connected/ });

  const watch = plugIn('Emu');
  await board.refresh();
  expect(names()).toEqual(['Home', 'Harbour']);
  expect(await board.add({ name: ' ', place: null, type: 17 })).toBe(false);
  expect(phone.dialogs.open?.message).toBe('Enter a name for the POI.');

  const wpt = (name: string) => `<wpt lat="45" lon="6"><name>${name}</name></wpt>`;
  phone.fileDialogs.give('huts.gpx', `<gpx version="1.1">${wpt('Hut')}${wpt('Inn')}</gpx>`);
  await board.importFile();
  await board.send(board.get().imported[0]!);
  port.control.failNext('addPoi', 'full');
  await board.send(board.get().imported[0]!);
  expect(phone.dialogs.open).toMatchObject({ title: 'Error', message: 'full' });
  expect(board.get().imported.map(({ name }) => name)).toEqual(['Inn']);

  await board.refresh();
  expect(names()).toEqual(['Home', 'Harbour', 'Hut']);
  port.unplug(watch);
  await board.refresh();
  expect(board.get().readError).toMatch(/^No watch is connected/);
  expect(names()).toHaveLength(3);
});

test('places are added and removed only on the watch that is shown', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const watch = plugIn('Emu');
  const board = createPoiBoard();
  await board.refresh();
  const [home] = board.get().items!;
  const hut = { name: 'Hut', place: { lat: 45, lon: 6 }, type: 17 };
  port.unplug(watch);
  const finch = plugIn('Finch');
  expect(await board.add(hut)).toBe(false);
  expect(phone.dialogs.open?.message).toMatch(/^Another watch is connected now \(Suunto Ambit3 Sport\)/);
  await board.refresh();
  expect(await board.add(hut)).toBe(true);

  port.unplug(finch);
  plugIn('Kaka');
  board.askToRemove(home!);
  await phone.dialogs.press('Remove');
  await expect.poll(() => phone.dialogs.open?.message).toMatch(/^Another watch/);
  expect(port.control.operations()).not.toContain('setPoiList');
});

test('the last list is shown at once, but not for another watch', async () => {
  const { port, plugIn } = phoneWithWatch();
  const watch = plugIn('Emu');
  await createPoiBoard().refresh();
  port.unplug(watch);
  const again = createPoiBoard();
  await again.refresh();
  expect(again.get()).toMatchObject({ items: [{ name: 'Home' }, { name: 'Harbour' }], isReading: false });

  plugIn('Finch');
  await linkedJob(getDeviceInfo);
  port.control.failNext('readPoiListRaw', 'cable');
  await again.refresh();
  expect(again.get()).toMatchObject({ items: null, readError: 'cable' });
});

test.each<[Codename, string]>([
  ['Emu', 'Refuge du Col de la Croix du Bonhomme, étage'],
  ['Duck', 'Refuge du Col d'],
])('a name that is too long for %s is shortened, and leaves no empty entry', async (codename, kept) => {
  const { phone, plugIn } = phoneWithWatch();
  plugIn(codename);
  const board = createPoiBoard();
  const long = 'Refuge du Col de la Croix du Bonhomme, étage 🏔 2';
  phone.fileDialogs.give('huts.gpx', `<gpx><wpt lat="45" lon="6"><name>${long}</name></wpt></gpx>`);
  await board.importFile();
  await board.send(board.get().imported[0]!);
  expect(phone.dialogs.open).toBeUndefined();
  await board.refresh();
  expect(board.get().items?.map(({ name }) => name)).toContain(kept);
});
