import { expect, test } from 'vitest';
import { DAY_MS, HOUR_MS } from '../../base/calendarDays.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import {
  removeIntervalsIcuCredentials,
  saveIntervalsIcuCredentials,
} from '../../services/intervalsClient.ts';
import { seeded } from '../../virtual/generator/random.ts';
import { runIntervalsAutoSync } from '../import/intervalsImport.ts';
import { getAllActivities, markActivitySynced } from '../store/activityStore.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import { FILL_SAID_AT } from '../store/schema.ts';
import { crediting, getActivityGears, getGearCredits, recordActivityGear } from './activityGear.ts';
import { getGearAlerts } from './gearAlerts.ts';
import { runGearMirror } from './gearMirror.ts';
import { createReminderNow } from './gearReminders.ts';
import { newGear, setAssignments, setGearBaseline, upsertGear } from './gearStore.ts';
import {
  anyBike,
  choose,
  connectLog,
  kmCreditedTo,
  kmOn,
  type Ride,
  record,
  rideAt,
  someRide,
} from './test/bikesInLog.ts';

async function phoneWithLog(...first: ((now: number) => Ride)[]) {
  const phone = installTestPhone();
  const rides = first.map((make) => make(phone.clock.now()));
  const before = await connectLog(phone, rides);
  const sync = async () => {
    await phone.clock.advance(1_000_000);
    expect(await runIntervalsAutoSync()).toBe(true);
  };
  return { phone, rides, before, sync };
}

test.each(Array.from({ length: Number(process.env.SEASONS ?? 10) }, (_, at) => at))(
  'season %s: each ride counts for the gear its rider chose, else for the log’s, else for the default',
  async (season) => {
    const random = seeded(`gear of rides ${season}`);
    const { phone, rides, sync } = await phoneWithLog();
    let ids = 0;
    await sync();
    await setAssignments('Cycling', ['gravel']);
    const chain = newGear('Chain', 'Other', 'road');
    await upsertGear(chain);
    await createReminderNow(chain, { name: 'Wax', distanceM: 100_000, timeS: 0, days: 0, activities: 0 });
    /** The connected account, and the index of the first ride since it was connected. */
    let [athlete, first] = ['i1', 0];
    const changes = [
      (ride: Ride) => {
        ride.id = `i${++ids}`;
      },
      (ride: Ride) => {
        ride.gearThere = random.pick([anyBike(random), null]);
      },
      // Deletes the ride in the log.
      (ride: Ride) => {
        ride.id = null;
        if (!ride.isRecorded) rides.splice(rides.indexOf(ride), 1);
      },
      (ride: Ride) => choose(ride, anyBike(random)),
      () => runGearMirror(),
      async () => {
        await sync();
        athlete = random.pick(['i1', 'i2']);
        first = rides.length;
        await saveIntervalsIcuCredentials(athlete, 'key');
      },
    ];
    for (let day = 0; day < 40; day++) {
      await phone.clock.advance(DAY_MS);
      const ride = { ...someRide(random, phone.clock.now(), `i${++ids}`), athlete };
      rides.push(ride);
      if (ride.isRecorded) await record(ride);
      // The app may be closed at any point.
      let stepsLeft = random.whole(0, 120);
      const faulty = [phone.http, phone.openDatabase, phone.preferences];
      for (const service of faulty) service.fail = () => --stepsLeft < 0;
      await runIntervalsAutoSync().catch(() => {});
      for (const service of faulty) service.fail = false;
      if (random.next() < 0.4) await random.pick(changes)(random.pick(rides.slice(first)));
    }
    await phone.clock.advance(DAY_MS);
    await sync();
    expect(await getAllActivities()).toHaveLength(rides.length);
    const [road, gravel] = [kmCreditedTo(rides, 'road'), kmCreditedTo(rides, 'gravel')];
    for (const next of [runGearMirror, sync]) {
      expect(await kmOn('road', 'gravel', chain.id)).toEqual([5000 + road, 100 + gravel, road]);
      expect((await getGearAlerts()).due).toMatchObject([{ percent: road }]);
      await next();
    }
  },
);

test.each([
  ['the default goes to the log’s bike', [], [5050, 100]],
  ['its rider’s choice stays there', ['road'], [5000, 150]],
])('a ride that an earlier version gave to the gravel bike as %s', async (_, removed, expected) => {
  const { sync } = await phoneWithLog((now) =>
    rideAt(now - 5 * HOUR_MS, 50, { id: 'i1', gearThere: 'road' }),
  );
  await sync();
  const [read] = await getGearCredits();
  const left = ['gravel', ...removed].map((gear_id) => ({ ...read!, gear_id, in_log: null, said_at: null }));
  await runTogether([
    { sql: 'DELETE FROM activity_gear_multi' },
    ...left.map((credit) => crediting({ ...credit, removed: Number(credit.gear_id === 'road') })),
    { sql: FILL_SAID_AT },
  ]);
  await sync();
  expect(await kmOn('road', 'gravel')).toEqual(expected);
});

test('a total set by hand grows with later rides, and follows corrections to them', async () => {
  const { phone, rides, before, sync } = await phoneWithLog((now) =>
    rideAt(now - 3 * HOUR_MS, 40, { id: 'i1', gearThere: 'road' }),
  );
  await sync();
  await setGearBaseline('road', 9000);
  await sync();
  expect(await kmOn('road')).toEqual([9000]);
  await phone.clock.advance(DAY_MS);
  const next = rideAt(phone.clock.now() - 3 * HOUR_MS, 100, { id: 'i2', gearThere: 'road' });
  rides.push(next);
  // The log counts rides from Strava that it doesn't list.
  before.road += 200;
  await sync();
  expect(await kmOn('road')).toEqual([9300]);
  // The drive home is cut off in the log.
  next.km = 60;
  await sync();
  expect(await kmOn('road')).toEqual([9260]);
  await saveIntervalsIcuCredentials('i2', 'key');
  await sync();
  expect(await kmOn('road')).toEqual([9260]);
});

test('a chain keeps its kilometres when it is sent to the log', async () => {
  const { phone, rides, sync } = await phoneWithLog();
  await sync();
  await setAssignments('Cycling', ['road']);
  const chain = newGear('Chain', 'Other', 'road');
  await upsertGear(chain);
  rides.push(rideAt(phone.clock.now() - HOUR_MS, 50, { id: 'i1', gearThere: 'road' }));
  await record(rides[0]!);
  await sync();
  await runGearMirror();
  expect(await kmOn('road', chain.id)).toEqual([5050, 50]);
});

test('a ride moved to another bike counts there at once, and only there', async () => {
  const { phone, rides, sync } = await phoneWithLog((now) =>
    rideAt(now - 4 * HOUR_MS, 50, { id: 'i1', gearThere: 'road' }),
  );
  await sync();
  await sync();
  expect(await getActivityGears('icu:i1')).toEqual(['road']);
  for (const [gear, km] of [
    ['gravel', [5000, 150]],
    ['road', [5050, 100]],
  ] as const) {
    await phone.clock.advance(1000);
    await choose(rides[0]!, gear);
    expect(await kmOn('road', 'gravel')).toEqual(km);
  }
});

test('a ride keeps its gear when its id changes, and its gear follows corrections in the log', async () => {
  const { phone, rides, sync } = await phoneWithLog((now) => rideAt(now - 5 * HOUR_MS, 100, { id: 'i1' }));
  const [ride] = rides as [Ride];
  await sync();
  await phone.clock.advance(1000);
  await choose(ride, 'gravel');
  ride.id = 'i2';
  await sync();
  expect(await kmOn('road', 'gravel')).toEqual([5000, 200]);
  ride.km = 60;
  rides.push(rideAt(ride.startMs + 2 * HOUR_MS, 40, { id: 'i3', gearThere: 'road' }));
  await sync();
  expect((await getAllActivities()).map(({ id }) => id)).toEqual(['icu:i3', 'icu:i2']);
  expect(await kmOn('road', 'gravel')).toEqual([5040, 160]);
  rides.pop();
  await sync();
  expect(await kmOn('road', 'gravel')).toEqual([5000, 160]);
});

test('a run within a logged ride counts for its own shoes, not for the bike', async () => {
  const { phone, sync } = await phoneWithLog((now) =>
    rideAt(now - 5 * HOUR_MS, 50, { id: 'i1', gearThere: 'road' }),
  );
  const shoes = newGear('Shoes', 'Shoes');
  await upsertGear(shoes);
  await setAssignments('Running', [shoes.id]);
  const date = new Date(phone.clock.now() - 4.5 * HOUR_MS).toISOString();
  const run = { id: 'run', date, duration_s: 1200, distance_m: 4000, d_plus: 0, activity_type: 'Running' };
  await markActivitySynced({ ...run, gpx_path: '', synced_at: 1, beside: '' });
  await recordActivityGear(run.id, shoes.id, 4000, 1200, date);
  await sync();
  expect(await getActivityGears('run')).toEqual([shoes.id]);
  expect(await getActivityGears('icu:i1')).toEqual(['road']);
});

test('gear keeps its total when another account is connected', async () => {
  const { phone, sync } = await phoneWithLog((now) =>
    rideAt(now - 5 * HOUR_MS, 50, { id: 'i1', gearThere: 'road' }),
  );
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
  expect(await kmOn('road')).toEqual([5050]);
  await runGearMirror();
  there.find((gear) => 'name' in gear && gear.name === 'road')!.distance = 25_000;
  await sync();
  await sync();
  expect(await kmOn('road')).toEqual([5075]);
  expect(await getAllActivities()).toHaveLength(1);
});

test('a bike and its chain keep their kilometres when a log that knows the bike is connected', async () => {
  const { phone, rides, sync } = await phoneWithLog();
  await removeIntervalsIcuCredentials();
  const bike = newGear('road', 'Bike');
  await upsertGear(bike);
  const chain = newGear('Chain', 'Other', bike.id);
  await upsertGear(chain);
  await setAssignments('Cycling', [bike.id]);
  await phone.clock.advance(DAY_MS);
  rides.push(rideAt(phone.clock.now() - 3 * HOUR_MS, 50, { id: 'i1', gearThere: 'road' }));
  await record(rides[0]!);
  expect(await kmOn(bike.id, chain.id)).toEqual([50, 50]);
  await saveIntervalsIcuCredentials('i1', 'key');
  for (let i = 0; i < 3; i++) {
    await sync();
    expect(await kmOn(bike.id, chain.id)).toEqual([5050, 50]);
  }
});
