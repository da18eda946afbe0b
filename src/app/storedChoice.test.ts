import { expect, test } from 'vitest';
import { oneOf, preference } from '../phone/preferences.ts';
import { installTestPhone } from '../phone/test/testPhone.ts';
import { createStoredChoice } from './storedChoice.ts';

const mode = preference('mode', oneOf('light', 'dark', 'system'), 'system');

test('a choice made before the stored one has been read wins, and is stored', async () => {
  const { preferences } = installTestPhone();
  await preferences.setItem('mode', 'dark');
  const choice = createStoredChoice(mode);
  const loading = choice.load();
  choice.choose('light');
  await loading;
  expect(choice.get().value).toBe('light');
  expect(await preferences.getItem('mode')).toBe('light');
});
