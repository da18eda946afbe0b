import type { TestPhone } from '../../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../../services/intervalsClient.ts';
import type { Random } from '../../../virtual/generator/random.ts';
import { settle } from '../../import/settle.ts';
import { recordingOf } from '../../outings/recording.ts';
import { getAllActivities } from '../../store/activityStore.ts';
import { activityIdAt } from '../../store/activityUid.ts';
import { getActivityGears, getGearLedger, recordActivityGear, removeActivityGear } from '../activityGear.ts';
import { getAllGear } from '../gearStore.ts';
import { shownTotals } from '../gearUsage.ts';

/** Rides on a road bike and a gravel bike. A training log knows some of them. */

export interface Ride {
  startMs: number;
  km: number;
  /** By a device. */
  isRecorded: boolean;
  /** The ride's id in the log of `athlete`; null if it isn't there. */
  id: string | null;
  athlete: string;
  gearThere: string | null;
  chosen: string | null;
}

export const rideAt = (startMs: number, km: number, more: Partial<Ride> = {}): Ride => ({
  startMs: Math.floor(startMs / 1000) * 1000,
  km,
  isRecorded: false,
  id: null,
  athlete: 'i1',
  gearThere: null,
  chosen: null,
  ...more,
});

const BIKES = ['road', 'gravel'] as const;
const kmOf = (rides: readonly Ride[]) => rides.reduce((sum, { km }) => sum + km, 0);

interface GearThere {
  id: string;
  name: string;
  type: string;
  component_ids?: string[];
  /** From then on, the part counts its bike's rides. */
  mountedAt?: number;
}

/**
 * Before these rides, the log has counted 5000 km for the road bike and 100 km for the gravel bike. Every other account
 * has two new bikes with these names.
 */
export async function connectLog(phone: TestPhone, rides: readonly Ride[]) {
  const before = { road: 5000, gravel: 100 };
  const shelves = new Map<string, GearThere[]>();
  const shelfOf = (athlete: string): GearThere[] => {
    const bikes = BIKES.map((name) => ({ id: athlete === 'i1' ? name : athlete + name, name, type: 'Bike' }));
    return shelves.get(athlete) ?? shelves.set(athlete, bikes).get(athlete)!;
  };
  const ridesOf = (athlete: string) => rides.filter((ride) => ride.id && ride.athlete === athlete);
  const timeOf = ({ startMs }: Ride) => new Date(startMs).toISOString();
  await saveIntervalsIcuCredentials('i1', 'key');
  phone.http.answer(/\/gear(\/|$)/, ({ method, url, body }) => {
    const [, athlete = '', gearId] = /athlete\/(\w+)\/gear\/?(\w*)/.exec(url)!;
    const shelf = shelfOf(athlete);
    const sent = JSON.parse(String(body || '{}'));
    if (method === 'POST') shelf.push({ ...sent, id: `new${shelf.length}${athlete}` });
    if (method === 'PUT') Object.assign(shelf.find(({ id }) => id === gearId)!, sent);
    if (method === 'DELETE')
      shelf.splice(
        shelf.findIndex(({ id }) => id === gearId),
        1,
      );
    const mounted = shelf.filter(({ id }) => sent.component_ids?.includes(id));
    for (const part of mounted) part.mountedAt ??= phone.clock.now();
    const kmOn = ({ id, name, mountedAt = 0 }: GearThere) => {
      const bike = shelf.find(({ component_ids }) => component_ids?.includes(id))?.name ?? name;
      const credited = ridesOf(athlete).filter(
        (ride) => ride.gearThere === bike && ride.startMs >= mountedAt,
      );
      return ((before as Record<string, number>)[id] ?? 0) + kmOf(credited);
    };
    return {
      json: method === 'GET' ? shelf.map((gear) => ({ ...gear, distance: kmOn(gear) * 1000 })) : shelf.at(-1),
    };
  });
  phone.http.answer(/streams/, { status: 404 });
  phone.http.answer(/\/activities\?/, ({ url }) => {
    const [, athlete = '', oldest = ''] = /athlete\/(\w+).*oldest=([\d-]+)/.exec(url)!;
    return {
      json: ridesOf(athlete)
        .filter((ride) => timeOf(ride) >= oldest)
        .map((ride) => ({
          id: ride.id,
          start_date: timeOf(ride),
          start_date_local: timeOf(ride).slice(0, 19),
          moving_time: 7200,
          distance: ride.km * 1000,
          type: 'Ride',
          gear: shelfOf(athlete).find(({ name }) => name === ride.gearThere) ?? null,
        })),
    };
  });
  return before;
}

/** A ride some hours ago, from a device, from the log or from both. */
export function someRide({ next: chance, pick, whole }: Random, nowMs: number, id: string) {
  const ride = rideAt(nowMs - 4 * 3_600_000, whole(20, 120), { isRecorded: chance() < 0.6 });
  if (!ride.isRecorded || chance() < 0.7) ride.id = id;
  if (ride.id && chance() < 0.6) ride.gearThere = pick(BIKES);
  return ride;
}

export async function record({ startMs, km }: Ride): Promise<void> {
  const date = new Date(startMs).toISOString();
  const row = {
    id: activityIdAt(date),
    synced_at: startMs,
    gpx_path: '',
    date,
    duration_s: 7200,
    distance_m: km * 1000,
    d_plus: 0,
    activity_type: 'Cycling',
    device: '',
    updated_at: startMs,
    energy_kcal: 0,
  };
  await settle(recordingOf(row), { rows: [row] });
}

/** Chooses the gear on the activity's page, if the ride is in the library. */
export async function choose(ride: Ride, gear: string): Promise<void> {
  const row = (await getAllActivities()).find(({ start_ms }) => start_ms === ride.startMs);
  if (!row) return;
  ride.chosen = gear;
  for (const id of await getActivityGears(row.id)) await removeActivityGear(row.id, id);
  await recordActivityGear(row.id, gear, row.distance_m, row.duration_s, row.date);
}

export const anyBike = ({ pick }: Random) => pick(BIKES);

export const kmOn = async (...ids: string[]): Promise<number[]> => {
  const all = shownTotals(await getAllGear(), await getGearLedger());
  return ids.map((id) => Math.round(all.get(id)!.distanceM / 1000));
};

/** Each ride counts for the gear its rider chose, else for the log's, else for the default. */
export const kmCreditedTo = (rides: readonly Ride[], gear: string): number =>
  kmOf(rides.filter(({ chosen, id, gearThere }) => (chosen ?? (id && gearThere) ?? 'gravel') === gear));
