import { bytesToBase64 } from '../base/bytes.ts';
import { addDays } from '../base/calendarDays.ts';
import { either } from '../base/language.ts';
import { type Answer, answerText, firstRecord, isPage, numberOr0, records } from '../phone/answers.ts';
import { sleep } from '../phone/clock.ts';
import { fileNameOf } from '../phone/files.ts';
import type { HttpBody, HttpRequest, HttpResponse } from '../phone/http.ts';
import { httpWithin } from '../phone/httpWithin.ts';
import { phone } from '../phone/phone.ts';
import { serviceAddress } from '../phone/serviceAddresses.ts';
import { today } from '../phone/today.ts';
import { remoteId } from './intervalsIds.ts';
import { rateLimitText, serviceDownText, unreadableAnswer } from './serviceErrors.ts';

export interface IntervalsIcuCredentials {
  athleteId: string;
  apiKey: string;
}

export interface IntervalsUploadResult {
  activityId: string;
  viewerUrl: string;
}

const SERVICE = 'brennvik_intervals_icu';
const USER_AGENT = 'dravik/1.0';

export async function getIntervalsIcuCredentials(): Promise<IntervalsIcuCredentials | null> {
  const entry = await phone().secrets.get(SERVICE);
  return entry && { athleteId: entry.username, apiKey: entry.password };
}

export const saveIntervalsIcuCredentials = (athleteId: string, apiKey: string): Promise<void> =>
  phone().secrets.set(SERVICE, athleteId.trim(), apiKey.trim());

export const removeIntervalsIcuCredentials = (): Promise<void> => phone().secrets.remove(SERVICE);

const authHeader = (apiKey: string): string =>
  `Basic ${bytesToBase64(new TextEncoder().encode(`API_KEY:${apiKey}`))}`;

export const intervalsApi = (): string => `${serviceAddress('intervalsIcu')}/api/v1`;

interface IntervalsOptions {
  method?: HttpRequest['method'];
  /** Sent as JSON. */
  json?: unknown;
  body?: HttpBody;
}

/**
 * The service accepts ten requests a second from one address. A request that came too soon is repeated, unless the
 * service asks for a long pause.
 */
const MOST_TRIES = 4;
const NEXT_TRY_MS = 1000;
const LONGEST_REST_MS = 10_000;
/** The service reads the activities of many years in one go. */
const PATIENCE_MS = 60_000;

/** Sends one request to the service, with the headers that every request needs. */
async function request(apiKey: string, path: string, options: IntervalsOptions = {}): Promise<HttpResponse> {
  const { method = 'GET', json, body } = options;
  const headers: Record<string, string> = { Authorization: authHeader(apiKey), 'User-Agent': USER_AGENT };
  if (json !== undefined) headers['Content-Type'] = 'application/json';
  const content = json === undefined ? body : JSON.stringify(json);
  for (let tries = 1; ; tries++) {
    const httpRequest = { url: intervalsApi() + path, method, headers, body: content };
    const response = await httpWithin(PATIENCE_MS, httpRequest, 'intervals.icu');
    const restMs = Math.max(NEXT_TRY_MS, 1000 * numberOr0(response.headers['retry-after']));
    // A GET may have asked for a file that starts like an HTML page.
    if (method !== 'GET' && response.ok && isPage(await response.text())) throw unreadable();
    if (response.status !== 429 || tries === MOST_TRIES || restMs > LONGEST_REST_MS) return response;
    await sleep(phone().clock, restMs);
  }
}

/**
 * Sends one request for the connected account; null without one. "{me}" in the path stands for the athlete. An error
 * status is an answer too.
 */
export async function askIntervals(path: string, options?: IntervalsOptions): Promise<HttpResponse | null> {
  const account = await getIntervalsIcuCredentials();
  return (
    account && request(account.apiKey, path.replace('{me}', encodeURIComponent(account.athleteId)), options)
  );
}

/** Returns the answer's JSON. Rejects with the status if the service refuses, and if no account is connected. */
export async function intervalsAnswer(
  path: string,
  what: string,
  options?: IntervalsOptions,
): Promise<unknown> {
  const response = await askIntervals(path, options);
  if (!response) {
    throw new Error(
      either(
        'intervals.icu is not connected. Connect it in Settings → Connections.',
        'intervals.icu n’est pas connecté. Connectez-le dans Paramètres → Connexions.',
      ),
    );
  }
  // When data was sent, the service says why it refuses it.
  if (!response.ok) throw new Refusal(response.status, what, options && (await answerText(response)));
  if (options && !(await response.text())) return null;
  return response.json().catch(() => {
    throw unreadable();
  });
}

class Refusal extends Error {
  readonly status: number;
  constructor(status: number, what: string, answer?: string) {
    super(refusalText(status, what, answer));
    this.status = status;
  }
}

/** Whether a request failed because the service no longer has what it asked for. */
export const isGone = (error: unknown): boolean => error instanceof Refusal && error.status === 404;

export const unreadable = (): Error => new Error(unreadableAnswer('intervals.icu'));

/** `answer` is quoted if there is no better explanation. */
export function refusalText(status: number, what: string, answer = ''): string {
  if (status === 401 || status === 403) {
    return either(
      'intervals.icu doesn’t accept the athlete ID and key. Check them in Settings → Connections.',
      'intervals.icu refuse l’identifiant ou la clé. Vérifiez-les dans Paramètres → Connexions.',
    );
  }
  if (status >= 500) return serviceDownText('intervals.icu', status);
  if (status === 429) return rateLimitText('intervals.icu');
  return `intervals.icu ${what}: HTTP ${status}${answer && ` — ${answer}`}`;
}

/** Like `intervalsAnswer`, for a list. */
export async function intervalsRecords(path: string, what: string): Promise<Answer[]> {
  const answer = await intervalsAnswer(path, what);
  if (!Array.isArray(answer)) throw unreadable();
  return records(answer);
}

/** Query parameters for the last days, up to today. */
export const lastDays = (days: number): string => `oldest=${addDays(today(), -days)}&newest=${today()}`;

/** Without a time, the newest day might end at its start. */
export const activitiesPath = (oldest: string, newest = today()): string =>
  `/athlete/{me}/activities?oldest=${oldest}&newest=${newest}T23:59:59`;

/** The planned workouts between two days. */
export const workoutsPath = (oldest: string, newest: string): string =>
  `/athlete/{me}/events?oldest=${oldest}&newest=${newest}T23:59:59&category=WORKOUT`;

/** The service may not pass on what it got through Strava: it reports only the start of such an activity. */
export const isWithheld = ({ source, moving_time, elapsed_time }: Answer): boolean =>
  source === 'STRAVA' && (moving_time ?? elapsed_time ?? null) === null;

/**
 * The path of an activity at the service. Accepts its ID there, or the one in the library, which starts with the
 * service's mark.
 */
export const remoteActivityPath = (activityId: string): string =>
  `/activity/${encodeURIComponent(remoteId(activityId))}`;

/** Returns true if the activity is gone from the service, even if it already was. */
export async function deleteIntervalsIcuActivity(activityId: string): Promise<boolean> {
  const response = await askIntervals(remoteActivityPath(activityId), { method: 'DELETE' });
  return response !== null && (response.ok || response.status === 404);
}

/** Nothing in the app calls this yet. */
export async function uploadFitToIntervalsIcu(
  fitPath: string,
  athleteId: string,
  apiKey: string,
  name?: string,
): Promise<IntervalsUploadResult> {
  const title = name?.trim();
  const response = await request(apiKey, `/athlete/${encodeURIComponent(athleteId)}/activities`, {
    method: 'POST',
    body: [
      { name: 'file', path: fitPath, fileName: fileNameOf(fitPath), type: 'application/fit' },
      ...(title ? [{ name: 'name', text: title }] : []),
    ],
  });
  if (!response.ok) {
    throw new Error(
      `intervals.icu: ${response.status} ${response.statusText} — ${await answerText(response)}`,
    );
  }
  const answer = await response.json();
  const { id, activity_id } = firstRecord(answer);
  const activityId = String(id ?? activity_id ?? '');
  if (!activityId)
    throw new Error(
      either('intervals.icu: unexpected response', 'intervals.icu : réponse inattendue') +
        `\n${JSON.stringify(answer)}`,
    );
  return { activityId, viewerUrl: `${serviceAddress('intervalsIcu')}/activities/${activityId}` };
}
