import { afterAll, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../../base/calendarDays.ts';
import { importRides } from '../../devices/bike/importRides.ts';
import { storeLog } from '../../devices/sync/storeLog.ts';
import { getGearLedger } from '../../library/gear/activityGear.ts';
import { getAllGear, newGear, setAssignments, upsertGear } from '../../library/gear/gearStore.ts';
import { shownTotals } from '../../library/gear/gearUsage.ts';
import { importActivitiesFromIntervals } from '../../library/import/intervalsImport.ts';
import { backfillIntervalsTracks } from '../../library/import/trackBackfill.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import { deleteOuting } from '../../library/list/deleteListed.ts';
import { type ActivityRow, getAllActivities } from '../../library/store/activityStore.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { startFitFile } from '../../virtual/generator/fitFile.ts';
import { seeded } from '../../virtual/generator/random.ts';
import { inNewPage, type Mishap, on, sharingPhone } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { exchangeWithServer } from './exchange.ts';

const services = await startServices();
afterAll(services.close);

const SOURCES = ['watch', 'second watch', 'bike computer', 'log'] as const;
const ZONES = ['Europe/Paris', 'Asia/Tokyo', 'America/Denver'];
const NONE: Mishap = { closesAfter: Number.POSITIVE_INFINITY, losesAnswer: 0 };
const FIT_EPOCH_S = 631_065_600;

/** All rides follow the same track, so they have the same distance. */
interface Ride {
  startMs: number;
  seconds: number;
  pauseS: number;
  sources: readonly (typeof SOURCES)[number][];
  isDeleted: boolean;
}

/** The log of a watch that was switched on some seconds earlier or later, without the pauses. */
function watchLog({ startMs, seconds, pauseS }: Ride, apartS: number): string {
  const times = [0, 0.5, 1].map((part) => new Date(startMs + (apartS + part * seconds) * 1000).toISOString());
  const points = times.map((time, at) => `<trkpt lat="45.0${at}" lon="6"><time>${time}</time></trkpt>`);
  const summary = `<duration>${seconds - pauseS}</duration><distance>10000</distance>`;
  return `<gpx><trk><name>Cycling</name><extensions>${summary}</extensions><trkseg>${points.join('')}</trkseg></trk></gpx>`;
}

function bikeFile({ startMs, seconds }: Ride): Uint8Array {
  const file = startFitFile();
  const fields = [2, 7, 9].map((field) => [field, 'uint32'] as const);
  file.message(18, fields, [startMs / 1000 - FIT_EPOCH_S, seconds * 1000, 1_000_000]);
  return file.finish();
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'season %s: in whatever order three phones hear of rides, and whatever is interrupted, all list each ride once and no deleted one',
  async (season) => {
    services.reset();
    const { next: chance, pick } = seeded(`season ${season}`);

    const rides: Ride[] = [];
    for (
      let at = Date.UTC(2024, 3, 1, 5);
      rides.length < 12;
      at += 3_600_000 * (1 + Math.floor(chance() * 9))
    ) {
      const seconds = 600 + Math.floor(chance() * 12_000);
      const pauseS = pick([0, Math.floor(seconds * 0.4 * chance())]);
      rides.push({
        startMs: at,
        seconds,
        pauseS,
        sources: SOURCES.filter(() => chance() < 0.7),
        isDeleted: false,
      });
      at += (seconds + 200) * 1000;
    }
    const apartS = rides.map(() => Math.round(chance() * 120 - 60));
    const from = (source: Ride['sources'][number]) => rides.filter(({ sources }) => sources.includes(source));
    const numberOf = ({ date, start_ms }: ActivityRow) =>
      rides.findIndex((ride) => Math.abs((start_ms || Date.parse(date)) - ride.startMs) < 130_000);

    const log = from('log').map((ride) => ({
      id: `i${rides.indexOf(ride)}`,
      start_date: new Date(ride.startMs).toISOString(),
      start_date_local: new Date(ride.startMs + 7_200_000).toISOString().slice(0, 19),
      moving_time: ride.seconds - ride.pauseS,
      distance: 10_000,
      type: 'Ride',
      device_name: 'Other',
    }));
    const phones = [await sharingPhone(services), await sharingPhone(services), await sharingPhone(services)];
    for (const phone of phones) {
      phone.http.answer(/api\/v1\/(athlete|activity)/, ({ url }) => ({
        json: url.includes('/activities?') ? log : [],
      }));
      await on(phone, () => saveIntervalsIcuCredentials('i1', 'key'));
    }
    const bike = await on(phones[0]!, async () => {
      const gear = newGear('Bike', 'Bike');
      await upsertGear(gear);
      await setAssignments('Cycling', [gear.id]);
      return gear.id;
    });

    const readWatch = async (source: Ride['sources'][number], sign: number) => {
      const gpx = from(source).map((ride) => watchLog(ride, sign * apartS[rides.indexOf(ride)]!));
      for (const at of gpx.keys()) await storeLog({ gpx, fits: [], sml: [] }, at);
    };
    const jobs = {
      watch: () => readWatch('watch', 1),
      secondWatch: () => readWatch('second watch', -1),
      async bikeComputer() {
        const own = from('bike computer');
        const idOf = (ride: Ride) => `bryton_${rides.indexOf(ride)}`;
        const read = async (id: string) => bikeFile(own.find((ride) => idOf(ride) === id)!);
        await importRides({ ids: own.map(idOf), read, creator: '' }, () => {});
      },
      async log() {
        await importActivitiesFromIntervals();
        await backfillIntervalsTracks();
      },
      exchange: exchangeWithServer,
      async deletion() {
        const rows = await getAllActivities();
        if (!rows.length || chance() < 0.5) return;
        const row = pick(rows);
        await deleteOuting(row);
        rides[numberOf(row)]!.isDeleted = true;
      },
    };
    const run = async (phone: TestPhone, job: () => Promise<unknown>, mishap = NONE) => {
      vi.stubEnv('TZ', pick(ZONES));
      await phone.clock.advance(4 * HOUR_MS);
      return inNewPage(phone, job, mishap);
    };
    for (let step = 0; step < 40; step++) {
      const closesAfter = chance() < 0.4 ? Math.floor(chance() * 20) : Number.POSITIVE_INFINITY;
      const losesAnswer = chance() < 0.3 ? Math.ceil(chance() * 9) : 0;
      await run(pick(phones), pick(Object.values(jobs)), { closesAfter, losesAnswer });
      // The server's disk was replaced.
      if (step === 25) services.reset();
    }
    const { deletion, exchange, ...imports } = jobs;
    for (const job of [...Object.values(imports), exchange, exchange, exchange, adoptOrphanGpx]) {
      for (const phone of phones) expect(await run(phone, job)).toBe(true);
    }

    const expected = rides.flatMap(({ sources, isDeleted }, at) =>
      sources.length && !isDeleted ? [at] : [],
    );
    const [totals, tracks] = [new Set<number | undefined>(), new Set<string>()];
    for (const phone of phones) {
      const rows = await on(phone, getAllActivities);
      expect(rows.map(numberOf).sort((one, other) => one - other)).toEqual(expected);
      const gearTotals = await on(phone, async () => shownTotals(await getAllGear(), await getGearLedger()));
      totals.add(gearTotals.get(bike)?.distanceM);
      tracks.add(
        rows
          .filter(({ gpx_path }) => gpx_path)
          .map(numberOf)
          .join(),
      );
    }
    expect([totals.size, tracks.size]).toEqual([1, 1]);
    expect([...totals][0]).toBeLessThanOrEqual(10_000 * rides.length);
    vi.unstubAllEnvs();
  },
);
