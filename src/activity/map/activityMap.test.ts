/*
 * Checks how the app's side of an activity map changes its state and what it sends to the page. A
 * fake page handle records the names of the operations, and `tell` plays the page's messages as
 * JSON.
 */
import { expect, test } from 'vitest';
import { setMapProvider } from '../../maps/mapProvider.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { createActivityMap } from './activityMap.ts';

const none = new Float64Array();
const points = { lat: none, lon: none, t: none, d: none };

function openMap() {
  installTestPhone();
  setMapProvider('ign');
  const map = createActivityMap();
  const sent: string[] = [];
  map.attach({ run: ({ operation }) => sent.push(operation) });
  map.show({ points, mode: 'time', maxVal: 40, skip: 15 });
  // `show` has already sent an `init`, which the tests' own lists shouldn't contain.
  sent.length = 0;
  return { map, sent, tell: (message: object) => map.hear(JSON.stringify(message)) };
}

test('a map chosen elsewhere rebuilds the page, and one chosen on the page doesn’t', async () => {
  const { map, tell } = openMap();
  await map.readProvider();
  expect(map.get()).toMatchObject({ provider: 'ign', pageId: 1 });
  // This also saves the provider, so the next read finds no difference and `pageId` stays 1.
  tell({ type: 'MAP_PROVIDER_CHANGE', provider: 'osm' });
  await map.readProvider();
  expect(map.get()).toMatchObject({ provider: 'osm', pageId: 1 });
  await setMapProvider('cyclosm');
  await map.readProvider();
  expect(map.get()).toMatchObject({ provider: 'cyclosm', pageId: 2 });
});

test('a new page gets the colours and the track again, with the replay at its start', () => {
  const { map, sent, tell } = openMap();
  map.hooks.onColoured([]);
  map.playOrPause();
  tell({ type: 'REPLAY_TICK', payload: { val: 7, dist: 0 } });
  sent.length = 0;
  map.loaded();
  // The colours go first, then `init` from the step that also resets position 7 to 0.
  expect(sent).toEqual(['setColoured', 'init']);
  expect(map.get()).toMatchObject({ isPlaying: false, position: 0 });
});

test('skips stay on the track, and the page gets a new speed only while it plays', () => {
  const { map, sent, tell } = openMap();
  map.skip(-1);
  expect(map.get().position).toBe(0);
  // The skips lead to 15, 30 and then 40, because 45 is beyond the end.
  for (let at = 0; at < 3; at++) map.skip(1);
  expect(map.get().position).toBe(40);
  // Paused, the speed becomes 10 without a message. The three later calls give 60, 120 and 1
  // again.
  map.nextSpeed();
  map.playOrPause();
  map.nextSpeed();
  map.nextSpeed();
  map.nextSpeed();
  expect(map.get().speed).toBe(1);
  expect(sent).toEqual(['seek', 'seek', 'seek', 'seek', 'play', 'setSpeed', 'setSpeed', 'setSpeed']);
  tell({ type: 'REPLAY_END' });
  expect(map.get()).toMatchObject({ isPlaying: false, position: 40 });
});
