import { bytesToBase64 } from '../base/bytes.ts';
import { addDays, localDate } from '../base/calendarDays.ts';
import { either } from '../base/language.ts';
import { type Answer, answerText, asRecord, firstRecord, records } from '../phone/answers.ts';
import { fileNameOf } from '../phone/files.ts';
import type { HttpBody, HttpRequest, HttpResponse } from '../phone/http.ts';
import { phone } from '../phone/phone.ts';
import { serviceAddress } from '../phone/serviceAddresses.ts';

export interface IntervalsIcuCredentials {
  athleteId: string;
  apiKey: string;
}

/** What the service knows of the athlete; a field that it has no value for is left out. */
export interface AthleteThresholds {
  ftp?: number;
  lthr?: number;
  maxHr?: number;
  /** kg */
  weight?: number;
  /** cm */
  height?: number;
  /** 1 male, 0 female */
  gender?: number;
  age?: number;
  /** Maximal aerobic power, W */
  map?: number;
  mapSource?: string;
  rideGroupId?: unknown;
}

export interface ThresholdsUpdate {
  ftp?: number | null;
  lthr?: number | null;
  maxHr?: number | null;
  weight?: number | null;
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
  userAgent?: string | null;
}

/** One request to the service, with the headers that all of them carry. */
function request(apiKey: string, path: string, options: IntervalsOptions = {}): Promise<HttpResponse> {
  const { method = 'GET', json, body, userAgent = USER_AGENT } = options;
  const headers: Record<string, string> = { Authorization: authHeader(apiKey) };
  if (userAgent) headers['User-Agent'] = userAgent;
  if (json !== undefined) headers['Content-Type'] = 'application/json';
  return phone().http({
    url: intervalsApi() + path,
    method,
    headers,
    body: json === undefined ? body : JSON.stringify(json),
  });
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
export async function intervalsAnswer(path: string, what: string): Promise<unknown> {
  const response = await askIntervals(path);
  if (!response)
    throw new Error(either('intervals.icu is not connected', 'intervals.icu n’est pas connecté'));
  if (!response.ok) throw new Error(refusalText(response.status, what));
  return response.json();
}

export function refusalText(status: number, what: string): string {
  if (status === 401 || status === 403) {
    return either(
      'intervals.icu doesn’t accept the athlete ID and key. Check them in Settings → Connections.',
      'intervals.icu refuse l’identifiant ou la clé. Vérifiez-les dans Paramètres → Connexions.',
    );
  }
  if (status >= 500) {
    return either(
      `intervals.icu is out of order at the moment (HTTP ${status}).`,
      `intervals.icu est en panne pour le moment (HTTP ${status}).`,
    );
  }
  return `intervals.icu ${what}: HTTP ${status}`;
}

/** As `intervalsAnswer`, for a list. */
export const intervalsRecords = async (path: string, what: string): Promise<Answer[]> =>
  records(await intervalsAnswer(path, what));

/** Of the user, as the service counts days too. */
const today = (): string => localDate(phone().clock.now());

/** The part of a query that asks for the last days, up to today. */
export const lastDays = (days: number): string => `oldest=${addDays(today(), -days)}&newest=${today()}`;

/** Of an activity by its id here, which names the service, or there. */
export const remoteActivityPath = (activityId: string): string =>
  `/activity/${encodeURIComponent(activityId.replace(/^icu:/, ''))}`;

export async function getAthleteThresholds(): Promise<AthleteThresholds | null> {
  const response = await askIntervals('/athlete/{me}');
  if (!response?.ok) return null;
  const athlete = firstRecord(await response.json());
  const group = rideGroup(athlete);
  const thresholds: AthleteThresholds = {
    ftp: present(group.ftp),
    lthr: present(group.lthr),
    maxHr: present(group.max_hr),
    weight: rounded(athlete.icu_weight ?? athlete.weight, 10),
    height: rounded(Number(athlete.height ?? 0) * 100, 1),
    gender: athlete.sex === 'M' ? 1 : athlete.sex === 'F' ? 0 : undefined,
    age: ageFrom(athlete.icu_date_of_birth ?? athlete.date_of_birth),
    rideGroupId: group.id ?? undefined,
    ...(await estimateMap(present(group.ftp))),
  };
  return Object.fromEntries(Object.entries(thresholds).filter(([, value]) => value !== undefined));
}

/** The settings of riding, or the first ones. */
function rideGroup(athlete: Answer): Answer {
  const groups = records(athlete.sportSettings);
  return groups.find(({ types }) => Array.isArray(types) && types.includes('Ride')) ?? groups[0] ?? {};
}

const present = (value: unknown): number | undefined =>
  value === null || value === undefined ? undefined : Number(value);

function rounded(value: unknown, steps: number): number | undefined {
  const number = Math.round(Number(value ?? 0) * steps) / steps;
  return number || undefined;
}

async function estimateMap(ftp: number | undefined): Promise<Pick<AthleteThresholds, 'map' | 'mapSource'>> {
  try {
    const response = await askIntervals('/athlete/{me}/power-curves?type=Ride&curves=90d');
    const answer = response?.ok ? await response.json() : null;
    const curve = records(Array.isArray(answer) ? answer : asRecord(answer).list)[0];
    const at = Array.isArray(curve?.secs) ? curve.secs.indexOf(300) : -1;
    const watts = at >= 0 && Array.isArray(curve?.watts) ? Math.round(Number(curve.watts[at])) : 0;
    if (watts)
      return {
        map: watts,
        mapSource: either(
          'best 5-min power, last 90 days',
          'meilleure puissance sur 5 min, 90 derniers jours',
        ),
      };
  } catch {
    // Any failure leaves the estimate from the threshold power.
  }
  return ftp
    ? {
        map: Math.round(ftp / 0.75),
        mapSource: either('FTP / 0.75 (no power data)', 'FTP / 0,75 (sans données de puissance)'),
      }
    : {};
}

/** Whole years from a date of birth "YYYY-MM-DD…" to now. */
function ageFrom(birth: unknown): number | undefined {
  const match = /^(\d{4})-(\d{2})-(\d{2})/.exec(String(birth ?? ''));
  if (!match) return undefined;
  const [year, month, day] = match.slice(1).map(Number) as [number, number, number];
  const now = new Date(phone().clock.now());
  const hadBirthday = now.getMonth() + 1 > month || (now.getMonth() + 1 === month && now.getDate() >= day);
  return now.getFullYear() - year - (hadBirthday ? 0 : 1);
}

export async function putAthleteThresholds(update: ThresholdsUpdate): Promise<boolean> {
  if (!(await getIntervalsIcuCredentials())) return false;
  const put = async (path: string, json: object) =>
    Boolean((await askIntervals(`/athlete/{me}${path}`, { method: 'PUT', json }))?.ok);
  const fields = { ftp: update.ftp, lthr: update.lthr, max_hr: update.maxHr };
  const given = Object.entries(fields).flatMap(([name, value]) =>
    value === null || value === undefined ? [] : [[name, Math.round(value)]],
  );
  if (given.length) {
    const group = (await getAthleteThresholds())?.rideGroupId;
    if (!group || !(await put(`/sport-settings/${group}`, Object.fromEntries(given)))) return false;
  }
  const { weight } = update;
  if (weight === null || weight === undefined) return true;
  return put(`/wellness/${today()}`, { weight });
}

/** True when the activity is gone from the service, also when it already was. */
export async function deleteIntervalsIcuActivity(activityId: string): Promise<boolean> {
  const response = await askIntervals(remoteActivityPath(activityId), { method: 'DELETE' });
  return response !== null && (response.ok || response.status === 404);
}

export async function uploadFitToIntervalsIcu(
  fitPath: string,
  athleteId: string,
  apiKey: string,
  name?: string,
): Promise<IntervalsUploadResult> {
  const title = name?.trim();
  const response = await request(apiKey, `/athlete/${encodeURIComponent(athleteId)}/activities`, {
    method: 'POST',
    userAgent: null,
    body: [
      { name: 'file', path: fitPath, fileName: fileNameOf(fitPath), type: 'application/fit' },
      ...(title ? [{ name: 'name', text: title }] : []),
    ],
  });
  if (!response.ok) {
    throw new Error(
      `Intervals.icu: ${response.status} ${response.statusText} — ${await answerText(response)}`,
    );
  }
  const answer = await response.json();
  const { id, activity_id } = firstRecord(answer);
  const activityId = String(id ?? activity_id ?? '');
  if (!activityId) throw new Error(`Intervals.icu: unexpected response\n${JSON.stringify(answer)}`);
  return { activityId, viewerUrl: `${serviceAddress('intervalsIcu')}/activities/${activityId}` };
}
