/*
 * Runs sign-in links through `processOAuthUrl` on a test phone and checks the dialog that the user
 * sees. Links that belong to a started sign-in reach the token exchange, whose reply each test
 * sets beforehand. The table at the end covers links that must stop earlier, so it also checks
 * that no request was sent.
 */
import { expect, test } from 'vitest';
import { applyServedSettings, serviceAddress } from '../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import { getAuthorizationUrl, isAuthenticated } from '../services/stravaClient.ts';
import { processOAuthUrl } from './linkIntake.ts';

/**
 * Sets the reply first, then starts a sign-in and takes the `state` out of its address. A link has
 * to bring back this value: with a made-up one such as `x`, the exchange is refused before any
 * request.
 */
function openSignIn(phone: TestPhone, reply: { status?: number; json?: unknown; text?: string }): string {
  applyServedSettings({ strava: { clientId: '7' } });
  phone.http.answer(`POST ${serviceAddress('strava')}/oauth/token`, reply);
  return new URL(getAuthorizationUrl()).searchParams.get('state') ?? '';
}

const token = { access_token: 'a', refresh_token: 'r', expires_at: 4_000_000_000 };

test('a sign-in link connects, and the user is told', async () => {
  const phone = installTestPhone();
  const state = openSignIn(phone, { json: token });
  await processOAuthUrl(`brennvik://oauth/strava?state=${state}&code=abc`);
  expect(phone.dialogs.open).toMatchObject({
    title: 'Strava',
    message: 'Connected! You can now export activities to Strava.',
  });
  expect(await isAuthenticated()).toBe(true);
});

test('a refused exchange shows what the service said', async () => {
  const phone = installTestPhone();
  const state = openSignIn(phone, { status: 400, text: 'Bad Request' });
  await processOAuthUrl(`brennvik://oauth/strava?state=${state}&code=abc`);
  expect(phone.dialogs.open).toMatchObject({
    title: 'Error',
    message: 'The Strava sign-in failed: HTTP 400 — Bad Request',
  });
});

const NOT_CONFIRMED = 'Strava did not confirm the sign-in. Please try again.';

test.each([
  ['without a code', 'brennvik://oauth/strava?error=access_denied', NOT_CONFIRMED],
  ['for something else, without a code', 'brennvik://else', NOT_CONFIRMED],
  [
    'from a sign-in that wasn’t started here',
    'brennvik://oauth/strava?code=abc&state=x',
    'This Strava sign-in wasn’t started here. Start it in Settings → Connections.',
  ],
  ['for something else, with a code', 'brennvik://else?code=abc', undefined],
  ['that is missing', null, undefined],
])('a link %s sends no request', async (_, link, message) => {
  const phone = installTestPhone();
  await processOAuthUrl(link);
  expect(phone.dialogs.open?.message).toBe(message);
  expect(phone.http.requests).toEqual([]);
});
