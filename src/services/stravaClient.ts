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
import { serviceDownText, unreadableAnswer } from './serviceErrors.ts';

export interface StravaUploadResult {
  stravaUrl: string;
  /** Whether Strava already had the activity. */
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
/** For every request except an upload. */
const PATIENCE_MS = 30_000;
/** The longest wait for the service to turn an upload into an activity. */
const PROCESSING_LIMIT_MS = 60_000;
const RATE_LIMIT = either(
  'Strava has had too many requests from this app. Try again in 15 minutes.',
  'Strava a reçu trop de demandes de cette app. Réessayez dans 15 minutes.',
);

/** The user may untick this permission on Strava's page. */
const UPLOADS = 'activity:write';

const noUploadsText = () =>
  either(
    'You are signed in to Strava but didn’t allow dravik to upload activities. Connect again, and leave that box ticked.',
    'Vous êtes connecté à Strava, mais vous n’avez pas autorisé dravik à envoyer des activités. Reconnectez-vous en laissant cette case cochée.',
  );

const expiredText = () =>
  either(
    'The connection to Strava has expired. Connect it again in Settings.',
    'La connexion à Strava a expiré. Reconnectez Strava dans Paramètres.',
  );

/**
 * Whether Strava has to ask again. It normally lets returning users pass with the permissions that they gave before.
 */
const newConsent = perPhone(() => ({ isNeeded: false }));

/** The server replaces this text with the build's secret, which the page never sees. */
const CLIENT_SECRET = '{{STRAVA_CLIENT_SECRET}}';

const openSignIn = preference<OpenSignIn | null>(
  'strava.openSignIn',
  json((value): value is OpenSignIn | null => isRecord(value) && typeof value.state === 'string'),
  null,
);

/** Counts finished sign-ins. They end outside the app, so views that show the state read it again when this changes. */
export const finishedSignIns = perPhone(() => createStore({ count: 0 }));

/** Whether this installation can sign in at all, which takes a client ID and its secret. */
export const isStravaAvailable = (): boolean =>
  stravaClientId() !== '' && serverHoldsSecret('STRAVA_CLIENT_SECRET');

/** Starts a sign-in. Only a link that returns this address's `state` is accepted. */
export function getAuthorizationUrl(): string {
  const state = crypto.randomUUID();
  openSignIn.keep({ state, startedAt: phone().clock.now() });
  const query = new URLSearchParams({
    client_id: stravaClientId(),
    redirect_uri: phone().links.signInReturn('strava'),
    response_type: 'code',
    approval_prompt: newConsent().isNeeded ? 'force' : 'auto',
    scope: `${UPLOADS},read`,
    state,
  });
  return `${serviceAddress('strava')}/oauth/authorize?${query}`;
}

/** Finishes the sign-in that the link belongs to. Any other link changes nothing and fails. */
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
        'This Strava sign-in wasn’t started here. Start it in Settings → Connections.',
        'Cette connexion à Strava n’a pas commencé ici. Commencez-la dans Paramètres → Connexions.',
      ),
    );
  await openSignIn.clear();
  const scope = query.get('scope');
  newConsent().isNeeded = scope !== null && !scope.includes(UPLOADS);
  if (newConsent().isNeeded) throw new Error(noUploadsText());
  const response = await askForToken({ code: query.get('code') ?? '', grant_type: 'authorization_code' });
  if (!response.ok) {
    const reason = `HTTP ${response.status} — ${await answerText(response)}`;
    throw new Error(
      either(`The Strava sign-in failed: ${reason}`, `La connexion à Strava a échoué : ${reason}`),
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
      // A sign-in without this permission is useless here.
      await logout();
      newConsent().isNeeded = true;
      throw new Error(noUploadsText());
    }
    // The user has withdrawn this app's permission on Strava's page.
    if (response.status === 401) {
      await logout();
      throw new Error(expiredText());
    }
    if (response.status >= 500) throw new Error(serviceDownText('Strava', response.status));
    throw rejection(text || `HTTP ${response.status}`);
  }
  const upload = asRecord(await response.json());
  if (upload.error) return knownOrRejected(upload.error);
  return waitForActivity(`${uploads}/${firstText(upload.id_str, upload.id)}`, headers);
}

/**
 * The activity that an upload duplicates; null for other errors. The error contains a link to it, or only its number.
 */
function knownActivity(error: unknown): StravaUploadResult | null {
  const [, id] = /duplicate of .*?activit(?:y |ies\/)(\d+)/i.exec(String(error)) ?? [];
  return id ? { stravaUrl: activityPage(id), isKnown: true } : null;
}

/** Handles the error with which the service ended an upload. */
function knownOrRejected(error: unknown): StravaUploadResult {
  const known = knownActivity(error);
  if (known) return known;
  throw rejection(withoutMarkup(String(error)));
}

const rejection = (reason: string): Error =>
  new Error(
    either(`Strava didn’t accept the activity: ${reason}`, `Strava n’a pas accepté l’activité : ${reason}`),
  );

const activityPage = (id: unknown): string => `${serviceAddress('strava')}/activities/${id}`;

/** Asks every two seconds until the service has turned the upload into an activity. */
async function waitForActivity(url: string, headers: Record<string, string>): Promise<StravaUploadResult> {
  const { clock } = phone();
  const end = clock.now() + PROCESSING_LIMIT_MS;
  while (clock.now() < end) {
    await sleep(clock, 2000);
    // The upload was accepted, so a lost or unreadable answer changes nothing.
    const response = await httpWithin(PATIENCE_MS, { url, headers }).catch(() => null);
    // Reporting a failure here would make the user upload the activity twice.
    if (response?.status === 429) break;
    if (!response?.ok) continue;
    const { error, activity_id } = asRecord(await response.json().catch(() => null));
    if (error) return knownOrRejected(error);
    if (activity_id) return { stravaUrl: activityPage(activity_id) };
  }
  throw new Error(
    either(
      'Strava is still processing the activity. Check there later.',
      'Strava traite encore l’activité. Vérifiez plus tard sur Strava.',
    ),
  );
}

/** Returns an access token that is valid for at least another minute. Simultaneous uploads share one refresh. */
const getValidToken = shared(async (): Promise<string> => {
  const entry = await phone().secrets.get(SERVICE);
  if (!entry) throw new Error(either('Strava is not connected.', 'Strava n’est pas connecté.'));
  const token = JSON.parse(entry.password) as StravaToken;
  if (phone().clock.now() <= token.expires_at - 60_000) return token.access_token;

  const response = await askForToken({ grant_type: 'refresh_token', refresh_token: token.refresh_token });
  if (!response.ok) {
    // A network that blocks the service answers with a page of its own.
    const isRefused = isRefusal(response.status) && !isPage(await response.text());
    if (!isRefused) throw new Error(serviceDownText('Strava', response.status));
    await logout();
    throw new Error(expiredText());
  }
  const answer = asRecord(await response.json());
  // The user has signed out meanwhile.
  if (!(await isAuthenticated()))
    throw new Error(either('Strava is not connected.', 'Strava n’est pas connecté.'));
  return saveToken(answer, token.refresh_token);
});

/** Whether the status is a final refusal, unlike a time-out, a rate limit or an outage. */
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
