import { afterAll, beforeEach, expect, test } from 'vitest';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { addWithTrack, sharingPhone, syncAddress } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { exchangeWithServer } from './exchange.ts';
import { getTalvorSyncCfg, setTalvorSyncCfg, testTalvorSync } from './talvorServer.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);

const url = syncAddress(services);
let phone: TestPhone;

beforeEach(async () => {
  services.reset();
  phone = await sharingPhone(services);
});

// A pull takes a 404 for an empty collection, but a push takes it for a failure. Without that
// difference this sync would report one record sent.
test('nothing counts as sent to a mistyped address that doesn’t know the collection', async () => {
  await addWithTrack(phone, '20240501T073000');
  await setTalvorSyncCfg({ url: `${services.address}/nowhere`, token: 'secret' });
  expect(await runTalvorSync()).toEqual({ pulled: 0, pushed: 0, ok: false });
});

// The first answer is valid JSON without a `records` array, so the pull already fails. The second
// replaces only the answers about files: the records get through, and the sync is merely
// unfinished.
test.each([
  ['another program', /c=/, '{"status":"up"}', { pushed: 0, ok: false }],
  ['a network’s sign-in page', /blob=1.*2024/, '<html>Sign in</html>', { isUnfinished: true }],
])('nothing counts as sent when %s answers in place of the server', async (_, asked, text, result) => {
  await addWithTrack(phone, '20240501T073000');
  phone.http.answer(asked, { text });
  expect(await runTalvorSync()).toMatchObject(result);
});

test('the token moves from an old configuration to the secrets', async () => {
  // A token among the secrets takes precedence, so the old one is moved only if there is none.
  await phone.secrets.remove('talvor.sync.token');
  await phone.preferences.setItem('talvor.sync.cfg', JSON.stringify({ url, token: 'old' }));
  expect(await getTalvorSyncCfg()).toEqual({ url, token: 'old' });
  expect(await phone.preferences.getItem('talvor.sync.cfg')).toBe(JSON.stringify({ url }));
  expect((await phone.secrets.get('talvor.sync.token'))?.password).toBe('old');
});

test.each([
  [url, 'secret', 'Connected.'],
  [url, 'wrong', 'The server refuses the token.'],
  [url, ' ', 'Enter both the server address and the token.'],
  [
    `${services.address}/nowhere`,
    'secret',
    'The server answers with an error (HTTP 404). Is the address right?',
  ],
])('the test of %s with "%s"', async (address, token, message) => {
  expect((await testTalvorSync(address, token)).message).toBe(message);
});

test('if the user corrects the token during an exchange, another one with the right token follows', async () => {
  await setTalvorSyncCfg({ url, token: 'wrong' });
  phone.http.answer(
    ({ headers }) => headers['x-talvor-token'] === 'wrong',
    async () => {
      // The new token is saved before the 401 arrives, so the exchange fails with a configuration
      // that is already out of date.
      await setTalvorSyncCfg({ url, token: 'secret' });
      return { status: 401 };
    },
  );
  expect(await exchangeWithServer()).toMatchObject({ ok: true });
});
