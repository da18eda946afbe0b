import { beforeEach, expect, test } from 'vitest';
import { applyServedSettings } from '../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import {
  deleteIntervalsIcuActivity,
  saveIntervalsIcuCredentials,
  uploadFitToIntervalsIcu,
} from './intervalsClient.ts';
import { uploadSessionToBdv } from './rankingClient.ts';
import { uploadFitToRunalyze } from './runalyzeClient.ts';
import { isAuthenticated, uploadFitToStrava } from './stravaClient.ts';

const FIT = '/Caches/ride.fit';

let phone: TestPhone;
beforeEach(async () => {
  phone = installTestPhone();
  applyServedSettings({ addresses: { rankingService: 'https://ranking.example' } });
  await phone.files.writeText(FIT, 'a ride');
  await saveIntervalsIcuCredentials('i7', 'key');
});

const signIntoStrava = (expires_at: number) =>
  phone.secrets.set(
    'brennvik_strava_token',
    'strava',
    JSON.stringify({ access_token: 'a', refresh_token: 'r', expires_at }),
  );

test.each<[string, () => Promise<unknown>]>([
  ['Runalyze', () => uploadFitToRunalyze(FIT, 'key')],
  ['intervals.icu', () => uploadFitToIntervalsIcu(FIT, 'i7', 'key')],
  ['intervals.icu, for a deletion', () => deleteIntervalsIcuActivity('icu:i42')],
  [
    'Strava',
    async () => {
      // With an hour left, the token needs no refresh, so the page answers the upload itself.
      await signIntoStrava(phone.clock.now() + 3_600_000);
      return uploadFitToStrava(FIT);
    },
  ],
  [
    'the ranking',
    async () => {
      // This upload resolves even when it is refused, so the refusal is turned into an error like
      // those of the other services.
      const { isAccepted, summary } = await uploadSessionToBdv('key', 1, 2, FIT);
      if (!isAccepted) throw new Error(summary);
    },
  ],
])('a network’s sign-in page isn’t mistaken for a success of %s', async (_, send) => {
  phone.http.answer(/./, { text: '\n<!doctype html><html>Sign in</html>' });
  await expect(send()).rejects.toThrow(/can’t be read|did not accept/);
});

test('a network that blocks Strava doesn’t end the connection to it', async () => {
  // An expiry of 0 forces a refresh, which meets the 403. That status would normally remove the
  // token, but getValidToken sees that the body is a page and reports an outage instead.
  await signIntoStrava(0);
  phone.http.answer(/./, { status: 403, text: '<html>Blocked</html>' });
  await expect(uploadFitToStrava(FIT)).rejects.toThrow('HTTP 403');
  expect(await isAuthenticated()).toBe(true);
});
