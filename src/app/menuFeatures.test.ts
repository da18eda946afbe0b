/*
 * Checks which features the menu shows for given stored texts, and how the old common switch is
 * replaced by one entry per feature. Each test fills the preferences before `load`, because that
 * is when the store reads them.
 */
import { expect, test } from 'vitest';
import { installTestPhone } from '../phone/test/testPhone.ts';
import { createMenuFeatures, type MenuFeatures } from './menuFeatures.ts';

const allOn: MenuFeatures = {
  intervals: true,
  appZone: true,
  smartSensor: true,
  coach: true,
  workoutCalendar: true,
  magene: true,
  glimra: false,
  racePlan: false,
};
const PREFIX = 'corvell:experimental';

// Only "1" and "0" count as a choice. The text `false` for `coach` is therefore ignored, and its
// initial state, on, applies.
test.each([
  ['nothing stored', {}, { ...allOn, magene: false }],
  ['a known bike computer', { mageneDevice: '{}' }, allOn],
  [
    'a known bike computer switched off',
    { mageneDevice: '{}', [`${PREFIX}:magene`]: '0' },
    { ...allOn, magene: false },
  ],
  ['a text that is neither on nor off', { [`${PREFIX}:coach`]: 'false' }, { ...allOn, magene: false }],
  [
    'features that start hidden',
    { 'glimra.unlocked': '1', 'race:enabled': '1' },
    { ...allOn, magene: false, glimra: true, racePlan: true },
  ],
  ['the old switch, which turns on what was off', { [PREFIX]: '1', [`${PREFIX}:coach`]: '0' }, allOn],
])('the menu with %s', async (_, stored, expected) => {
  const { preferences } = installTestPhone();
  for (const [key, value] of Object.entries(stored)) await preferences.setItem(key, value);
  const features = createMenuFeatures();
  await features.load();
  expect(features.get()).toEqual(expected);
});

test('the old switch is adopted once, and doesn’t override what the user changes meanwhile', async () => {
  const { preferences } = installTestPhone();
  await preferences.setItem(PREFIX, '1');
  const features = createMenuFeatures();
  const loading = features.load();
  // Changed while `load` is still reading. The old switch would turn `coach` on, but the user's
  // choice has to win.
  features.setFeature('coach', false);
  await loading;
  expect(features.get()).toEqual({ ...allOn, coach: false });
  expect(await preferences.getItem(PREFIX)).toBeNull();

  // A second store knows nothing of the first one's changes, so this shows that the choices were
  // really stored.
  const nextStart = createMenuFeatures();
  await nextStart.load();
  expect(nextStart.get()).toEqual({ ...allOn, coach: false });
});
