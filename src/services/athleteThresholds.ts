import { either } from '../base/language.ts';
import { type Answer, asRecord, firstRecord, numberOr0, records } from '../phone/answers.ts';
import { phone } from '../phone/phone.ts';
import { today } from '../phone/today.ts';
import { askIntervals, getIntervalsIcuCredentials, intervalsAnswer } from './intervalsClient.ts';

/** What the service knows about the athlete. Fields without a value are left out. */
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

/** Null without an account. Rejects if the service gives no answer. */
async function askAthlete(): Promise<Answer | null> {
  return (await getIntervalsIcuCredentials())
    ? firstRecord(await intervalsAnswer('/athlete/{me}', '/athlete'))
    : null;
}

const heightAndGender = ({ height, sex }: Answer): Pick<AthleteThresholds, 'height' | 'gender'> => ({
  height: rounded(Number(height ?? 0) * 100, 1),
  gender: sex === 'M' ? 1 : sex === 'F' ? 0 : undefined,
});

/** Saves the second request that the thresholds need. */
export async function getHeightAndGender(): Promise<Pick<AthleteThresholds, 'height' | 'gender'>> {
  return heightAndGender((await askAthlete()) ?? {});
}

export async function getAthleteThresholds(): Promise<AthleteThresholds | null> {
  const athlete = await askAthlete();
  if (!athlete) return null;
  const group = rideGroup(athlete);
  const thresholds: AthleteThresholds = {
    ftp: optionalNumber(group.ftp),
    lthr: optionalNumber(group.lthr),
    maxHr: optionalNumber(group.max_hr),
    weight: rounded(athlete.icu_weight ?? athlete.weight, 10),
    ...heightAndGender(athlete),
    age: ageFrom(athlete.icu_date_of_birth ?? athlete.date_of_birth),
    rideGroupId: group.id ?? undefined,
    ...(await estimateMap(optionalNumber(group.ftp))),
  };
  return Object.fromEntries(Object.entries(thresholds).filter(([, value]) => value !== undefined));
}

/** The settings for cycling, or else the first ones. */
function rideGroup(athlete: Answer): Answer {
  const groups = records(athlete.sportSettings);
  return groups.find(({ types }) => Array.isArray(types) && types.includes('Ride')) ?? groups[0] ?? {};
}

const optionalNumber = (value: unknown): number | undefined =>
  value === null || value === undefined ? undefined : Number(value);

function rounded(value: unknown, steps: number): number | undefined {
  const number = Math.round(Number(value ?? 0) * steps) / steps;
  return number || undefined;
}

type MaximalPower = Pick<AthleteThresholds, 'map' | 'mapSource'>;

/** Empty if the service gives no answer: an estimate in its place could end up on a device. */
async function estimateMap(ftp: number | undefined): Promise<MaximalPower> {
  const path = '/athlete/{me}/power-curves?type=Ride&curves=90d';
  // The service's documentation requires three filters but doesn't describe them.
  const curves = await intervalsAnswer(`${path}&f1=&f2=&f3=`, 'power')
    .catch(() => intervalsAnswer(path, 'power'))
    .catch(() => null);
  if (curves === null) return {};
  const curve = records(Array.isArray(curves) ? curves : asRecord(curves).list)[0];
  const at = Array.isArray(curve?.secs) ? curve.secs.indexOf(300) : -1;
  const watts = at >= 0 && Array.isArray(curve?.values) ? Math.round(numberOr0(curve.values[at])) : 0;
  if (watts) {
    return {
      map: watts,
      mapSource: either('best 5-min power, last 90 days', 'meilleure puissance sur 5 min, 90 derniers jours'),
    };
  }
  return ftp
    ? {
        map: Math.round(ftp / 0.75),
        mapSource: either('FTP / 0.75 (no power data)', 'FTP / 0,75 (sans données de puissance)'),
      }
    : {};
}

/** Whole years since a date of birth "YYYY-MM-DD…". */
function ageFrom(birth: unknown): number | undefined {
  const match = /^(\d{4})-(\d{2})-(\d{2})/.exec(String(birth ?? ''));
  if (!match) return undefined;
  const [year, month, day] = match.slice(1).map(Number) as [number, number, number];
  const now = new Date(phone().clock.now());
  const hadBirthday = now.getMonth() + 1 > month || (now.getMonth() + 1 === month && now.getDate() >= day);
  return now.getFullYear() - year - (hadBirthday ? 0 : 1);
}

/** Nothing in the app calls this yet. */
export async function putAthleteThresholds(update: ThresholdsUpdate): Promise<boolean> {
  if (!(await getIntervalsIcuCredentials())) return false;
  const put = async (path: string, json: object) =>
    Boolean((await askIntervals(`/athlete/{me}${path}`, { method: 'PUT', json }))?.ok);
  const fields = { ftp: update.ftp, lthr: update.lthr, max_hr: update.maxHr };
  const given = Object.entries(fields).flatMap(([name, value]) =>
    value === null || value === undefined ? [] : [[name, Math.round(value)]],
  );
  if (given.length) {
    const group = (await getAthleteThresholds().catch(() => null))?.rideGroupId;
    // Keeps the zones that the athlete has set.
    const path = `/sport-settings/${group}?recalcHrZones=false`;
    if (!group || !(await put(path, Object.fromEntries(given)))) return false;
  }
  const { weight } = update;
  if (weight === null || weight === undefined) return true;
  return put(`/wellness/${today()}`, { weight });
}
