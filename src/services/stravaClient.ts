import { either } from '../base/language.ts';
import { shared } from '../base/runs.ts';
import { createStore } from '../base/store.ts';
import {
  answerText,
  asRecord,
  firstText,
  isPage,
  isRecord,
  numberOr0,
  withoutMarkup,
} from '../phone/answers.ts';
import { sleep } from '../phone/clock.ts';
import { fileNameOf } from '../phone/files.ts';
import type { HttpRequest, HttpResponse } from '../phone/http.ts';
import { httpWithin } from '../phone/httpWithin.ts';
import { perPhone, phone } from '../phone/phone.ts';
import { json, preference } from '../phone/preferences.ts';
import { serverHoldsSecret, serviceAddress, stravaClientId } from '../phone/serviceAddresses.ts';
import { outOfOrder, unreadableAnswer } from './outOfOrder.ts';

export interface StravaUploadResult {
  stravaUrl: string;
  /** The activity was there already. */
  isKnown?: boolean;
}

interface StravaToken {
  access_token: string;
  refresh_token: string;
  /** ms */
  expires_at: number;
}

interface OpenSignIn {
  state: string;
  startedAt: number;
}

const SERVICE = 'brennvik_strava_token';
const SIGN_IN_LASTS_MS = 3_600_000;
/** For all but an upload. */
const PATIENCE_MS = 30_000;
/** How long somebody waits for the service to make an activity of an upload. */
const WORKS_FOR_MS = 60_000;
const RATE_LIMIT = either(
  'Strava has had too many requests from this app. Try again in 15 minutes.',
  'Strava a reçu trop de demandes de cette app. Réessayez dans 15 minutes.',
);

/** The user may untick this one on Strava's page. */
const UPLOADS = 'activity:write';

const noUploadsText = () =>
  either(
    'You are signed in at Strava, but didn’t allow dravik to upload activities. Connect again, and leave that box ticked.',
    'Strava vous a reconnu, mais vous n’avez pas permis à dravik d’envoyer des activités. Reconnectez-vous en laissant cette case cochée.',
  );

const expiredText = () =>
  either(
    'The connection to Strava has expired. Connect it again in Settings.',
    'La connexion à Strava a expiré. Reconnectez-le dans Paramètres.',
  );

/** Strava's page lets those pass who have been there, with what they allowed then. */
const asksAnew = perPhone(() => ({ isNeeded: false }));

/** The server puts the build's secret in place of this text; the page never has it. */
const CLIENT_SECRET = '{{STRAVA_CLIENT_SECRET}}';

const openSignIn = preference<OpenSignIn | null>(
  'strava.openSignIn',
  json((value): value is OpenSignIn | null => isRecord(value) && typeof value.state === 'string'),
  null,
);

/** Sign-ins end outside the app: whoever shows the state reads it again when the count changes. */
export const finishedSignIns = perPhone(() => createStore({ count: 0 }));

/** Whether this installation can sign in at all: that takes a client id and its secret. */
export const isStravaAvailable = (): boolean =>
  stravaClientId() !== '' && serverHoldsSecret('STRAVA_CLIENT_SECRET');

/** Starts a sign-in: only the link that brings this address's `state` back is taken. */
export function getAuthorizationUrl(): string {
  const state = crypto.randomUUID();
  openSignIn.keep({ state, startedAt: phone().clock.now() });
  const query = new URLSearchParams({
    client_id: stravaClientId(),
    redirect_uri: phone().links.signInReturn('strava'),
    response_type: 'code',
    approval_prompt: asksAnew().isNeeded ? 'force' : 'auto',
    scope: `${UPLOADS},read`,
    state,
  });
  return `${serviceAddress('strava')}/oauth/authorize?${query}`;
}

/** Finishes the sign-in that the link belongs to; any other link changes nothing and fails. */
export async function handleOAuthCallback(link: string): Promise<void> {
  const query = new URL(link).searchParams;
  const open = await openSignIn.get();
  const isOurs =
    open !== null &&
    query.get('state') === open.state &&
    phone().clock.now() - open.startedAt < SIGN_IN_LASTS_MS;
  if (!isOurs)
    throw new Error(
      either(
        'This sign-in at Strava wasn’t begun here. Begin it in Settings → Connections.',
        'Cette connexion à Strava n’a pas commencé ici. Commencez-la dans Paramètres → Connexions.',
      ),
    );
  await openSignIn.clear();
  const scope = query.get('scope');
  asksAnew().isNeeded = scope !== null && !scope.includes(UPLOADS);
  if (asksAnew().isNeeded) throw new Error(noUploadsText());
  const response = await askForToken({ code: query.get('code') ?? '', grant_type: 'authorization_code' });
  if (!response.ok) {
    const told = `HTTP ${response.status} — ${await answerText(response)}`;
    throw new Error(
      either(`The sign-in at Strava failed: ${told}`, `La connexion à Strava a échoué : ${told}`),
    );
  }
  await saveToken(asRecord(await response.json()));
  finishedSignIns().set({ count: finishedSignIns().get().count + 1 });
}

export const isAuthenticated = async (): Promise<boolean> => (await phone().secrets.get(SERVICE)) !== null;

export const logout = (): Promise<void> => phone().secrets.remove(SERVICE);

export async function uploadFitToStrava(fitPath: string, name = ''): Promise<StravaUploadResult> {
  const path = fitPath.replace(/^file:\/\//, '');
  const fileName = fileNameOf(path);
  const headers = { Authorization: `Bearer ${await getValidToken()}` };
  const uploads = `${serviceAddress('stravaApi')}/uploads`;
  const response = await phone().http({
    url: uploads,
    method: 'POST',
    headers,
    body: [
      { name: 'file', path, fileName, type: 'application/vnd.ant.fit' },
      { name: 'data_type', text: 'fit' },
      { name: 'name', text: name || fileName.replace('.fit', '') },
      ...(/indoor|virtual|trainer|treadmill/i.test(name) ? [{ name: 'trainer', text: '1' }] : []),
    ],
  });
  if (response.status === 429) throw new Error(RATE_LIMIT);
  if (!response.ok) {
    const text = await answerText(response);
    const known = knownActivity(text);
    if (known) return known;
    if (text.includes(`${UPLOADS}_permission`)) {
      // Such a sign-in is good for nothing here.
      await logout();
      asksAnew().isNeeded = true;
      throw new Error(noUploadsText());
    }
    // Somebody has taken this app's permission back on Strava's page.
    if (response.status === 401) {
      await logout();
      throw new Error(expiredText());
    }
    if (response.status >= 500) throw new Error(outOfOrder('Strava', response.status));
    throw notTaken(text || `HTTP ${response.status}`);
  }
  const upload = asRecord(await response.json());
  if (upload.error) return knownOrNotTaken(upload.error);
  return waitForActivity(`${uploads}/${firstText(upload.id_str, upload.id)}`, headers);
}

/** The activity that an upload doubles; null for another error. Its name comes within a link, or its number alone. */
function knownActivity(error: unknown): StravaUploadResult | null {
  const [, id] = /duplicate of .*?activit(?:y |ies\/)(\d+)/i.exec(String(error)) ?? [];
  return id ? { stravaUrl: activityPage(id), isKnown: true } : null;
}

/** For the error with which the service ends an upload. */
function knownOrNotTaken(error: unknown): StravaUploadResult {
  const known = knownActivity(error);
  if (known) return known;
  throw notTaken(withoutMarkup(String(error)));
}

const notTaken = (told: string): Error =>
  new Error(either(`Strava didn’t take the activity: ${told}`, `Strava n’a pas pris l’activité : ${told}`));

const activityPage = (id: unknown): string => `${serviceAddress('strava')}/activities/${id}`;

/** Asks every two seconds until the service has made an activity of the upload. */
async function waitForActivity(url: string, headers: Record<string, string>): Promise<StravaUploadResult> {
  const { clock } = phone();
  const end = clock.now() + WORKS_FOR_MS;
  while (clock.now() < end) {
    await sleep(clock, 2000);
    // The upload was accepted: an answer that gets lost or makes no sense changes nothing.
    const response = await httpWithin(PATIENCE_MS, { url, headers }).catch(() => null);
    // To say that it failed would bring it there twice.
    if (response?.status === 429) break;
    if (!response?.ok) continue;
    const { error, activity_id } = asRecord(await response.json().catch(() => null));
    if (error) return knownOrNotTaken(error);
    if (activity_id) return { stravaUrl: activityPage(activity_id) };
  }
  throw new Error(
    either(
      'Strava is still working on the activity. Look there later.',
      'Strava traite encore l’activité. Regardez-y plus tard.',
    ),
  );
}

/** An access token that still holds for a minute. Uploads that come together share one refresh. */
const getValidToken = shared(async (): Promise<string> => {
  const entry = await phone().secrets.get(SERVICE);
  if (!entry) throw new Error(either('Strava is not connected.', 'Strava n’est pas connecté.'));
  const token = JSON.parse(entry.password) as StravaToken;
  if (phone().clock.now() <= token.expires_at - 60_000) return token.access_token;

  const response = await askForToken({ grant_type: 'refresh_token', refresh_token: token.refresh_token });
  if (!response.ok) {
    // A network that lets nobody through to the service answers with a page of its own.
    const isRefused = isRefusal(response.status) && !isPage(await response.text());
    if (!isRefused) throw new Error(outOfOrder('Strava', response.status));
    await logout();
    throw new Error(expiredText());
  }
  const answer = asRecord(await response.json());
  // Signed out meanwhile.
  if (!(await isAuthenticated()))
    throw new Error(either('Strava is not connected.', 'Strava n’est pas connecté.'));
  return saveToken(answer, token.refresh_token);
});

/** A status that says no for good, unlike a time-out, a rate limit or an outage. */
const isRefusal = (status: number): boolean =>
  status >= 400 && status < 500 && status !== 408 && status !== 429;

function askForToken(grant: Record<string, string>): Promise<HttpResponse> {
  const request: HttpRequest = {
    url: `${serviceAddress('strava')}/oauth/token`,
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams({
      client_id: stravaClientId(),
      client_secret: CLIENT_SECRET,
      ...grant,
    }).toString(),
  };
  return httpWithin(PATIENCE_MS, request, 'Strava');
}

async function saveToken(answer: Record<string, unknown>, oldRefreshToken = ''): Promise<string> {
  if (!answer.access_token) throw new Error(unreadableAnswer('Strava'));
  const token: StravaToken = {
    access_token: firstText(answer.access_token),
    refresh_token: firstText(answer.refresh_token, oldRefreshToken),
    expires_at: numberOr0(answer.expires_at) * 1000,
  };
  await phone().secrets.set(SERVICE, 'strava', JSON.stringify(token));
  return token.access_token;
}
