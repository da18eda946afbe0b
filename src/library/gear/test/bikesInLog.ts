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

/** Rides on a road bike and a gravel bike, of which a training log knows some. */

export interface Ride {
  startMs: number;
  km: number;
  /** By a device. */
  isRecorded: boolean;
  /** In the log; none while it isn't there. */
  id: string | null;
  gearThere: string | null;
  chosen: string | null;
}

export const rideAt = (startMs: number, km: number, more: Partial<Ride> = {}): Ride => ({
  startMs: Math.floor(startMs / 1000) * 1000,
  km,
  isRecorded: false,
  id: null,
  gearThere: null,
  chosen: null,
  ...more,
});

const BIKES = ['road', 'gravel'] as const;
const kmOf = (rides: readonly Ride[]) => rides.reduce((sum, { km }) => sum + km, 0);

/** The log has counted 5000 km on the road bike and 100 on the other one before these rides. */
export async function connectLog(phone: TestPhone, rides: readonly Ride[]) {
  const before = { road: 5000, gravel: 100 };
  const timeOf = ({ startMs }: Ride) => new Date(startMs).toISOString();
  await saveIntervalsIcuCredentials('i1', 'key');
  phone.http.answer(/\/gear$/, () => ({
    json: BIKES.map((id) => {
      const km = before[id] + kmOf(rides.filter((ride) => ride.id && ride.gearThere === id));
      return { id, name: id, type: 'Bike', distance: km * 1000 };
    }),
  }));
  phone.http.answer(/streams/, { status: 404 });
  phone.http.answer(/\/activities\?/, ({ url }) => ({
    json: rides
      .filter((ride) => ride.id && timeOf(ride) >= /oldest=([\d-]+)/.exec(url)![1]!)
      .map((ride) => ({
        id: ride.id,
        start_date: timeOf(ride),
        start_date_local: timeOf(ride).slice(0, 19),
        moving_time: 7200,
        distance: ride.km * 1000,
        type: 'Ride',
        gear: ride.gearThere && { id: ride.gearThere },
      })),
  }));
  return before;
}

/** Some hours ago, told by a device, by the log, or by both. */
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
  };
  await settle(recordingOf(row), { rows: [row] });
}

/** On the activity's page, if it has come here. */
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

/** What its rider chose, else what the log names, else the default. */
export const kmWornBy = (rides: readonly Ride[], gear: string): number =>
  kmOf(rides.filter(({ chosen, id, gearThere }) => (chosen ?? (id && gearThere) ?? 'gravel') === gear));
