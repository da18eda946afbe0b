import { afterAll, beforeEach, expect, test } from 'vitest';
import { startServices } from '../connections/test/standInServices.ts';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import { generateActivity } from '../virtual/generator/activities.ts';
import { toFit } from '../virtual/generator/encodeFit.ts';
import {
  getAuthorizationUrl,
  handleOAuthCallback,
  isAuthenticated,
  logout,
  uploadFitToStrava,
} from './stravaClient.ts';

const services = await startServices();
afterAll(services.close);

let phone: TestPhone;
let fitPath: string;
beforeEach(async () => {
  services.reset();
  phone = installTestPhone({ now: Date.now() });
  services.connect(phone);
  phone.links.signInReturn = (name) => `http://localhost:1/oauth/${name}`;
  fitPath = `${phone.files.caches}/20240501T073000.fit`;
  await phone.files.writeBytes(fitPath, toFit(generateActivity('run', 7)));
});

/** Signs in on the service's page, and returns the link that comes back. */
async function signInLink(choice = 'Authorize'): Promise<string> {
  const page = await (await fetch(getAuthorizationUrl())).text();
  // The address stands in an HTML attribute. Without unescaping its ampersands, the parameters
  // after the first would get wrong names and the state would not be found.
  const back = new RegExp(`href="([^"]+)">${choice}`).exec(page)![1]!.replaceAll('&amp;', '&');
  return `brennvik://oauth/strava${new URL(back).search}`;
}

/**
 * Opens a new sign-in and returns its state as a query parameter, for links that are put together
 * by hand.
 */
const openState = async () => {
  const page = new URL(getAuthorizationUrl());
  return `state=${page.searchParams.get('state')}`;
};

/**
 * The client sleeps two seconds before each poll, so the upload runs along with the test clock.
 * Calls that fail before the first poll can do without it.
 */
const upload = (name?: string) => phone.clock.during(uploadFitToStrava(fitPath, name));

const token = async () => JSON.parse((await phone.secrets.get('brennvik_strava_token'))!.password);

test('signs in once with the link that belongs to the open sign-in, and uploads', async () => {
  const link = await signInLink();
  // A foreign link must leave the open sign-in in place, or the right link below would fail as
  // well.
  await expect(handleOAuthCallback('brennvik://oauth/strava?code=foreign&state=x')).rejects.toThrow(
    'wasn’t started here',
  );
  expect(await isAuthenticated()).toBe(false);
  await handleOAuthCallback(link);
  expect(await isAuthenticated()).toBe(true);
  await expect(handleOAuthCallback(link)).rejects.toThrow('wasn’t started here');
  expect((await upload('Indoor cycling')).stravaUrl).toMatch(/\/activities\/\d+$/);
  // The token request has a plain text body, so the first request with form parts is the upload.
  // The final 1 is the trainer field, which is sent because the name contains "Indoor".
  const sent = phone.http.requests.find(({ form }) => form.length)!.form;
  expect(sent.map((part) => ('text' in part ? part.text : part.fileName))).toEqual([
    '20240501T073000.fit',
    'fit',
    'Indoor cycling',
    '1',
  ]);
  // A second upload leads to the existing activity.
  expect(await upload()).toEqual({ stravaUrl: expect.stringMatching(/\/activities\/\d+$/), isKnown: true });
});

test('a user who doesn’t allow uploads isn’t connected, and is asked again next time', async () => {
  const link = await signInLink('Untick uploads');
  await expect(handleOAuthCallback(link)).rejects.toThrow('Connect again, and leave that box ticked');
  expect(await isAuthenticated()).toBe(false);
  expect(getAuthorizationUrl()).toContain('approval_prompt=force');

  // A sign-in from an earlier version.
  await handleOAuthCallback(link.replace(/state=[^&]*/, await openState()).replace(/&scope=[^&]*/, ''));
  // A link without a scope counts as full permission, so the sign-in above succeeds. The gap shows
  // when Strava refuses the upload, and the client then removes the token.
  await expect(upload()).rejects.toThrow('Connect again, and leave that box ticked');
  expect(await isAuthenticated()).toBe(false);
});

test.each([
  ["a.fit duplicate of <a href='/activities/42' target='_blank'>Ride</a>", '/activities/42'],
  ['a.fit duplicate of activity 42', '/activities/42'],
  ['The file is <b>empty</b>', null],
])('an upload that ends with "%s"', async (error, page) => {
  await handleOAuthCallback(await signInLink());
  phone.http.answer(/\/uploads\/\d+$/, { json: { error, activity_id: null } });
  const ended = await upload().catch((failure: Error) => failure.message);
  expect(ended).toEqual(
    page
      ? { stravaUrl: expect.stringContaining(page), isKnown: true }
      : 'Strava didn’t accept the activity: The file is empty',
  );
});

test('an upload survives a lost poll, and a user who signs out during a refresh stays signed out', async () => {
  await handleOAuthCallback(await signInLink());
  let polls = 0;
  // Loses the first poll and lets later ones through. The counter comes last in the condition, so
  // it counts nothing but polls.
  phone.http.fail = (method, url) => method === 'GET' && /uploads\/\d+$/.test(url) && polls++ === 0;
  expect((await upload()).stravaUrl).toMatch(/\/activities\/\d+$/);
  expect(polls).toBeGreaterThan(1);

  await phone.secrets.set(
    'brennvik_strava_token',
    'strava',
    JSON.stringify({ ...(await token()), expires_at: 0 }),
  );
  // Not awaited, so that the sign-out falls into the refresh. The client looks for the stored
  // token again before it saves the new one; otherwise the refresh would undo the sign-out.
  const uploading = upload();
  await logout();
  await expect(uploading).rejects.toThrow('Strava is not connected.');
  expect(await isAuthenticated()).toBe(false);
});

test('a permission withdrawn at Strava ends the connection, and a busy service doesn’t end an upload', async () => {
  await handleOAuthCallback(await signInLink());
  // The file has been accepted by the time of the poll, so a 429 there ends the wait without
  // calling the upload a failure, which would invite a second one.
  phone.http.answer(/GET .*uploads/, { status: 429 });
  await expect(upload()).rejects.toThrow('Strava is still processing the activity');
  phone.http.answer(/POST .*uploads/, { status: 401, json: { message: 'Authorization Error' } });
  await expect(upload()).rejects.toThrow('The connection to Strava has expired');
  expect(await isAuthenticated()).toBe(false);
});

test('an outage keeps the session, a refusal ends it, and two uploads share one refresh', async () => {
  await handleOAuthCallback(await signInLink());
  const expired = { ...(await token()), expires_at: 0 };
  const store = (value: unknown) =>
    phone.secrets.set('brennvik_strava_token', 'strava', JSON.stringify(value));
  await store(expired);
  // The refresh meets a 503, which isn't a final refusal, so the token stays for a later attempt.
  services.fail('strava', 'down');
  await expect(uploadFitToStrava(fitPath)).rejects.toThrow('Strava isn’t working at the moment (HTTP 503)');
  expect(await isAuthenticated()).toBe(true);
  services.heal('strava');

  const before = phone.http.requests.length;
  // Neither upload's outcome matters here, just the number of token requests that the two cause
  // together.
  await Promise.allSettled([upload(), upload()]);
  const refreshes = phone.http.requests.slice(before).filter(({ url }) => url.endsWith('/oauth/token'));
  expect(refreshes).toHaveLength(1);
  expect((await token()).refresh_token).not.toBe(expired.refresh_token);

  // The expiry of 0 forces another refresh, and this time the service refuses the refresh token
  // itself, which ends the connection.
  await store({ ...expired, refresh_token: 'revoked' });
  await expect(uploadFitToStrava(fitPath)).rejects.toThrow('The connection to Strava has expired');
  expect(await isAuthenticated()).toBe(false);
});
