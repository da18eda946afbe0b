import { expect, test } from 'vitest';
import { DAY_MS } from '../../base/calendarDays.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { seeded } from '../../virtual/generator/random.ts';
import { runIntervalsAutoSync } from '../import/intervalsImport.ts';
import { settle } from '../import/settle.ts';
import { recordingOf } from '../outings/sameOuting.ts';
import { type ActivityRow, getAllActivities } from '../store/activityStore.ts';
import { getActivityGears, getGearLedger, recordActivityGear, removeActivityGear } from './activityGear.ts';
import { runGearMirror } from './gearMirror.ts';
import { getAllGear, newGear, setAssignments, setGearBaseline, upsertGear } from './gearStore.ts';
import { shownTotals } from './gearUsage.ts';

interface Ride {
  startMs: number;
  km: number;
  /** In the log; none while it isn't there. */
  id: string | null;
  gearThere: string | null;
  chosen: string | null;
}

const kmOf = (list: readonly Ride[]) => list.reduce((sum, { km }) => sum + km, 0);

/** A training log that has a road bike with 5000 km and a gravel bike with 100, before these rides. */
async function phoneWithLog() {
  const phone = installTestPhone();
  await saveIntervalsIcuCredentials('i1', 'key');
  const rides: Ride[] = [];
  const before = { road: 5000, gravel: 100 };
  phone.http.answer(/\/gear$/, () => ({
    json: (['road', 'gravel'] as const).map((id) => ({
      id,
      name: id,
      type: 'Bike',
      distance: 1000 * (before[id] + kmOf(rides.filter((ride) => ride.id && ride.gearThere === id))),
    })),
  }));
  phone.http.answer(/streams/, { status: 404 });
  phone.http.answer(/\/activities\?/, ({ url }) => {
    const oldest = Date.parse(/oldest=([\d-]+)/.exec(url)![1]!);
    return {
      json: rides
        .filter(({ id, startMs }) => id && startMs >= oldest)
        .map(({ id, startMs, km, gearThere }) => ({
          id,
          start_date: new Date(startMs).toISOString(),
          start_date_local: new Date(startMs).toISOString().slice(0, 19),
          moving_time: 7200,
          distance: km * 1000,
          type: 'Ride',
          gear: gearThere && { id: gearThere },
        })),
    };
  });
  const sync = async () => {
    await phone.clock.advance(1_000_000);
    expect(await runIntervalsAutoSync()).toBe(true);
  };
  return { phone, rides, before, sync };
}

const totals = async (...ids: string[]) => {
  const all = shownTotals(await getAllGear(), await getGearLedger());
  return ids.map((id) => Math.round(all.get(id)!.distanceM / 1000));
};

test.each(Array.from({ length: Number(process.env.SEASONS ?? 10) }, (_, at) => at))(
  'season %s: each ride wears what its rider chose, else what the log names, else the default',
  async (season) => {
    const { next: chance, pick, whole } = seeded(`gear of rides ${season}`);
    const { phone, rides, sync } = await phoneWithLog();
    const newId = () => `i${++ids}`;
    let ids = 0;
    await sync();
    await setAssignments('Cycling', ['gravel']);
    const chain = newGear('Chain', 'Other', 'road');
    await upsertGear(chain);

    const rowOf = async ({ startMs }: Ride) =>
      (await getAllActivities()).find(({ start_ms }) => start_ms === startMs);
    const change = async (ride: Ride) => {
      const steps = [
        () => {
          ride.id = newId();
        },
        () => {
          ride.gearThere = pick(['road', 'gravel']);
        },
        async () => {
          const row = await rowOf(ride);
          if (!row) return;
          ride.chosen = pick(['road', 'gravel']);
          for (const id of await getActivityGears(row.id)) await removeActivityGear(row.id, id);
          await recordActivityGear(row.id, ride.chosen, row.distance_m, row.duration_s, row.date);
        },
      ];
      await pick(steps)();
    };
    for (let day = 0; day < 40; day++) {
      await phone.clock.advance(DAY_MS);
      const ride: Ride = {
        startMs: Math.floor((phone.clock.now() - 4 * 3_600_000) / 1000) * 1000,
        km: whole(20, 120),
        id: null,
        gearThere: null,
        chosen: null,
      };
      rides.push(ride);
      const isRecorded = chance() < 0.6;
      if (!isRecorded || chance() < 0.7) ride.id = newId();
      if (ride.id && chance() < 0.6) ride.gearThere = pick(['road', 'gravel']);
      if (isRecorded) {
        const row: ActivityRow = {
          id: new Date(ride.startMs)
            .toISOString()
            .replace(/[^\dT]/g, '')
            .slice(0, 15),
          synced_at: phone.clock.now(),
          gpx_path: '',
          date: new Date(ride.startMs).toISOString(),
          duration_s: 7200,
          distance_m: ride.km * 1000,
          d_plus: 0,
          activity_type: 'Cycling',
          device: '',
          updated_at: phone.clock.now(),
          energy_kcal: 0,
        };
        await settle(recordingOf(row), { rows: [row] });
      }
      if (chance() < 0.5) await sync();
      if (chance() < 0.4) await change(pick(rides));
    }
    await phone.clock.advance(DAY_MS);
    await sync();

    const wearerOf = ({ chosen, id, gearThere }: Ride) => chosen ?? (id && gearThere) ?? 'gravel';
    const wornBy = (gear: string) => kmOf(rides.filter((ride) => wearerOf(ride) === gear));
    expect(await getAllActivities()).toHaveLength(rides.length);
    expect(await totals('road', 'gravel', chain.id)).toEqual([
      5000 + wornBy('road'),
      100 + wornBy('gravel'),
      wornBy('road'),
    ]);
  },
);

test('a figure that was set grows by what came since, and by what is put right of it', async () => {
  const { phone, rides, before, sync } = await phoneWithLog();
  const ride = (km: number): Ride => ({
    startMs: phone.clock.now() - 3 * 3_600_000,
    km,
    id: `i${rides.length}`,
    gearThere: 'road',
    chosen: null,
  });
  rides.push(ride(40));
  await sync();
  await setGearBaseline('road', 9000);
  await sync();
  expect(await totals('road')).toEqual([9000]);
  await phone.clock.advance(DAY_MS);
  rides.push(ride(100));
  // Through Strava, the log knows rides that it doesn't tell.
  before.road += 200;
  await sync();
  expect(await totals('road')).toEqual([9300]);
  // The drive home is cut away there.
  rides[1]!.km = 60;
  await sync();
  expect(await totals('road')).toEqual([9260]);
});

test('whoever takes a ride off one bike and gives it to another finds it there at once, and only there', async () => {
  const { phone, rides, sync } = await phoneWithLog();
  rides.push({
    startMs: phone.clock.now() - 4 * 3_600_000,
    km: 50,
    id: 'i1',
    gearThere: 'road',
    chosen: null,
  });
  for (let times = 0; times < 2; times++) await sync();
  const [row] = await getAllActivities();
  expect(await getActivityGears(row!.id)).toEqual(['road']);
  const choose = async (gear: string) => {
    await phone.clock.advance(1000);
    await recordActivityGear(row!.id, gear, 50_000, 7200, row!.date);
  };
  await removeActivityGear(row!.id, 'road');
  await choose('gravel');
  expect(await totals('road', 'gravel')).toEqual([5000, 150]);
  await removeActivityGear(row!.id, 'gravel');
  await choose('road');
  expect(await totals('road', 'gravel')).toEqual([5050, 100]);
});

test('a ride keeps its gear under another id, and is worn as it was put right in the log', async () => {
  const { phone, rides, sync } = await phoneWithLog();
  const startMs = phone.clock.now() - 5 * 3_600_000;
  rides.push({ startMs, km: 100, id: 'i1', gearThere: null, chosen: null });
  await sync();
  const [row] = await getAllActivities();
  await phone.clock.advance(1000);
  await recordActivityGear(row!.id, 'gravel', 100_000, 7200, row!.date);
  rides[0]!.id = 'i2';
  await sync();
  expect(await totals('road', 'gravel')).toEqual([5000, 200]);
  rides[0]!.km = 60;
  rides.push({ startMs: startMs + 7_200_000, km: 40, id: 'i3', gearThere: 'road', chosen: null });
  await sync();
  expect((await getAllActivities()).map(({ id }) => id)).toEqual(['icu:i3', 'icu:i2']);
  expect(await totals('road', 'gravel')).toEqual([5040, 160]);
  rides.pop();
  await sync();
  expect(await totals('road', 'gravel')).toEqual([5000, 160]);
});

test('gear goes on from what it had done when its account is closed, and with another account', async () => {
  const { phone, rides, sync } = await phoneWithLog();
  rides.push({
    startMs: phone.clock.now() - 5 * 3_600_000,
    km: 50,
    id: 'i1',
    gearThere: 'road',
    chosen: null,
  });
  await sync();
  await saveIntervalsIcuCredentials('i2', 'key');
  const there: { id: string; distance: number }[] = [];
  phone.http.answer(/i2\/activities/, { json: [] });
  phone.http.answer(/i2\/gear/, ({ method, body }) => {
    if (method === 'GET') return { json: there };
    const made = { ...JSON.parse(String(body)), id: `new ${there.length}`, distance: 0 };
    there.push(made);
    return { json: made };
  });
  await sync();
  expect(await totals('road')).toEqual([5050]);
  await runGearMirror();
  there.find((gear) => 'name' in gear && gear.name === 'road')!.distance = 25_000;
  await sync();
  await sync();
  expect(await totals('road')).toEqual([5075]);
  expect(await getAllActivities()).toHaveLength(1);
});
