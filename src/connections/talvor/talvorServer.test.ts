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

test('a mistyped address that knows no collection takes nothing, and the app says so', async () => {
  await addWithTrack(phone, '20240501T073000');
  await setTalvorSyncCfg({ url: `${services.address}/nowhere`, token: 'secret' });
  expect(await runTalvorSync()).toEqual({ pulled: 0, pushed: 0, ok: false });
});

test.each([
  ['another program', /c=/, '{"status":"up"}', { pushed: 0, ok: false }],
  ['the sign-in page of a network', /blob=1.*2024/, '<html>Sign in</html>', { isUnfinished: true }],
])('%s that answers in place of the server has taken nothing', async (_, asked, text, result) => {
  await addWithTrack(phone, '20240501T073000');
  phone.http.answer(asked, { text });
  expect(await runTalvorSync()).toMatchObject(result);
});

test('the token moves out of an old configuration into the secrets', async () => {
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

test('whoever mends the token while an exchange is under way gets one with the right token', async () => {
  await setTalvorSyncCfg({ url, token: 'wrong' });
  phone.http.answer(
    ({ headers }) => headers['x-talvor-token'] === 'wrong',
    async () => {
      await setTalvorSyncCfg({ url, token: 'secret' });
      return { status: 401 };
    },
  );
  expect(await exchangeWithServer()).toMatchObject({ ok: true });
});
