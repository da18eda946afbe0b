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
import { askedTooOften, outOfOrder, unreadableAnswer } from './outOfOrder.ts';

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
  /** Goes as JSON. */
  json?: unknown;
  body?: HttpBody;
}

/** The service takes ten requests a second from one address. What came too soon is sent again, unless it asks for a long rest. */
const MOST_TRIES = 4;
const NEXT_TRY_MS = 1000;
const LONGEST_REST_MS = 10_000;
/** It reads the activities of many years in one go. */
const PATIENCE_MS = 60_000;

/** One request to the service, with the headers that all of them carry. */
async function request(apiKey: string, path: string, options: IntervalsOptions = {}): Promise<HttpResponse> {
  const { method = 'GET', json, body } = options;
  const headers: Record<string, string> = { Authorization: authHeader(apiKey), 'User-Agent': USER_AGENT };
  if (json !== undefined) headers['Content-Type'] = 'application/json';
  const own = json === undefined ? body : JSON.stringify(json);
  for (let tries = 1; ; tries++) {
    const order = { url: intervalsApi() + path, method, headers, body: own };
    const response = await httpWithin(PATIENCE_MS, order, 'intervals.icu');
    const restMs = Math.max(NEXT_TRY_MS, 1000 * numberOr0(response.headers['retry-after']));
    // What was asked for may be a file that begins like a page.
    if (method !== 'GET' && response.ok && isPage(await response.text())) throw unreadable();
    if (response.status !== 429 || tries === MOST_TRIES || restMs > LONGEST_REST_MS) return response;
    await sleep(phone().clock, restMs);
  }
}

/**
 * One request on the connected account, in whose paths "{me}" stands for the athlete; null while none is connected.
 * Any status is an answer.
 */
export async function askIntervals(path: string, options?: IntervalsOptions): Promise<HttpResponse | null> {
  const account = await getIntervalsIcuCredentials();
  return (
    account && request(account.apiKey, path.replace('{me}', encodeURIComponent(account.athleteId)), options)
  );
}

/** The answer's JSON. Rejects with the status of a refusal, and while no account is connected. */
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
  // Of what is sent, the service says why it doesn't take it.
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

/** Whether a request failed because the service has no longer what it was about. */
export const isGone = (error: unknown): boolean => error instanceof Refusal && error.status === 404;

export const unreadable = (): Error => new Error(unreadableAnswer('intervals.icu'));

/** `answer` is told where nothing better is known. */
export function refusalText(status: number, what: string, answer = ''): string {
  if (status === 401 || status === 403) {
    return either(
      'intervals.icu doesn’t accept the athlete ID and key. Check them in Settings → Connections.',
      'intervals.icu refuse l’identifiant ou la clé. Vérifiez-les dans Paramètres → Connexions.',
    );
  }
  if (status >= 500) return outOfOrder('intervals.icu', status);
  if (status === 429) return askedTooOften('intervals.icu');
  return `intervals.icu ${what}: HTTP ${status}${answer && ` — ${answer}`}`;
}

/** As `intervalsAnswer`, for a list. */
export async function intervalsRecords(path: string, what: string): Promise<Answer[]> {
  const answer = await intervalsAnswer(path, what);
  if (!Array.isArray(answer)) throw unreadable();
  return records(answer);
}

/** The part of a query that asks for the last days, up to today. */
export const lastDays = (days: number): string => `oldest=${addDays(today(), -days)}&newest=${today()}`;

/** A newest day without a time might end as it begins. */
export const activitiesPath = (oldest: string, newest = today()): string =>
  `/athlete/{me}/activities?oldest=${oldest}&newest=${newest}T23:59:59`;

/** What is planned between two days. */
export const workoutsPath = (oldest: string, newest: string): string =>
  `/athlete/{me}/events?oldest=${oldest}&newest=${newest}T23:59:59&category=WORKOUT`;

/** What reached the service through Strava it may not pass on: of such an activity, it tells the start alone. */
export const isWithheld = ({ source, moving_time, elapsed_time }: Answer): boolean =>
  source === 'STRAVA' && (moving_time ?? elapsed_time ?? null) === null;

/** Of an activity by its id here, which names the service, or there. */
export const remoteActivityPath = (activityId: string): string =>
  `/activity/${encodeURIComponent(remoteId(activityId))}`;

/** True when the activity is gone from the service, also when it already was. */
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
