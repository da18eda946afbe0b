import { expect, test } from 'vitest';
import { oneOf, preference } from '../phone/preferences.ts';
import { installTestPhone } from '../phone/test/testPhone.ts';
import { createExperimentalFeatures, type ExpFeatures } from './experimentalFeatures.ts';
import { createStoredChoice } from './storedChoice.ts';

const mode = preference('mode', oneOf('light', 'dark', 'system'), 'system');

test('a choice made before the stored one arrives stays, and is the one that is kept', async () => {
  const { preferences } = installTestPhone();
  await preferences.setItem('mode', 'dark');
  const choice = createStoredChoice(mode);
  const loading = choice.load();
  choice.choose('light');
  await loading;
  expect(choice.get().value).toBe('light');
  expect(await preferences.getItem('mode')).toBe('light');
});

const allOn: ExpFeatures = {
  intervals: true,
  appZone: true,
  smartSensor: true,
  coach: true,
  workoutCalendar: true,
  magene: true,
};
const PREFIX = 'corvell:experimental';

test.each([
  ['nothing stored', {}, { ...allOn, magene: false }],
  ['a known bike computer', { mageneDevice: '{}' }, allOn],
  [
    'a known bike computer switched off',
    { mageneDevice: '{}', [`${PREFIX}:magene`]: '0' },
    { ...allOn, magene: false },
  ],
  ['a text that is neither on nor off', { [`${PREFIX}:coach`]: 'false' }, { ...allOn, magene: false }],
  ['the old switch, which turns on what was off', { [PREFIX]: '1', [`${PREFIX}:coach`]: '0' }, allOn],
])('experimental features with %s', async (_, stored, expected) => {
  const { preferences } = installTestPhone();
  for (const [key, value] of Object.entries(stored)) await preferences.setItem(key, value);
  const features = createExperimentalFeatures();
  await features.load();
  expect(features.get()).toEqual(expected);
});

test('the old switch is taken over once, and not over what the user switches meanwhile', async () => {
  const { preferences } = installTestPhone();
  await preferences.setItem(PREFIX, '1');
  const features = createExperimentalFeatures();
  const loading = features.load();
  features.setFeature('coach', false);
  await loading;
  expect(features.get()).toEqual({ ...allOn, coach: false });
  expect(await preferences.getItem(PREFIX)).toBeNull();

  const nextStart = createExperimentalFeatures();
  await nextStart.load();
  expect(nextStart.get()).toEqual({ ...allOn, coach: false });
});
