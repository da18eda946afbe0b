import { afterAll, expect, test } from 'vitest';
import type { Account } from '../../../stand-ins/talvor.ts';
import { HOUR_MS } from '../../base/calendarDays.ts';
import { fitPathForGpx } from '../../library/files/activityFiles.ts';
import { parseAnyFit, parsedFitToGpx } from '../../library/formats/fitActivity.ts';
import { addRecording } from '../../library/import/addRecording.ts';
import { deleteActivity } from '../../library/import/deletedActivities.ts';
import { showInList } from '../../library/import/settle.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import { deleteOuting } from '../../library/list/deleteListed.ts';
import {
  type ActivityRow,
  getAllActivities,
  getAllRecordings,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toGpx, toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { seeded } from '../../virtual/generator/random.ts';
import { inNewPage, type Mishap, on, sharingPhone } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);

/** The files that a device delivers for its recording, at lunch or in the evening. */
type Files = { gpx: string; fit?: Uint8Array };
const NONE: Mishap = { closesAfter: Number.POSITIVE_INFINITY, losesAnswer: 0 };

/** An outing that a watch, a bike computer and a handheld recorded, some metres apart from each other. */
function outing(day: number, seed: number) {
  const startMs = Date.UTC(2024, 4, day, 7, 30, 10);
  const ride = generateActivity('ride', seed, { startMs, minutes: 10 });
  const part = (from: number, to: number, aside: number) => {
    const samples = ride.samples
      .slice(from * ride.samples.length, to * ride.samples.length)
      .map((sample) => ({ ...sample, latitude: sample.latitude! + aside }));
    return { ...ride, startMs: samples[0]!.timeMs, endMs: samples.at(-1)!.timeMs, samples };
  };
  const device = (id: string, filesTo: (end: number) => Files) => ({
    id: `${id}_${day}`,
    half: filesTo(0.6),
    whole: filesTo(1),
    isWhole: false,
    day,
  });
  return [
    device('watch', (end) => ({ gpx: toGpx(part(0, end, 0)) })),
    device('handheld', (end) => ({ gpx: toPlainGpx(part(0.05, end, -0.0002)) })),
    device('bike', (end) => {
      const fit = toFit(part(0.02, end, 0.0002));
      return { fit, gpx: parsedFitToGpx(parseAnyFit(fit), 'Cycling') };
    }),
  ];
}

const dayOf = ({ date }: ActivityRow): number => Number(date.slice(8, 10));

const libraryOn = (phone: TestPhone) =>
  on(phone, async () => {
    // If all phones have replaced a partial recording with the whole one, the server may have lost the part's track.
    // Then only its name is left.
    const own = (await getAllRecordings()).filter(({ gpx_path }) => gpx_path);
    const recordings = await Promise.all(
      own.map(async (row) => {
        const fitPath = await fitPathForGpx(row.gpx_path);
        const files = await Promise.all(
          [row.gpx_path, fitPath].map(async (path) => path && (await phone.files.stat(path))?.size),
        );
        return [dayOf(row), ...files, row.activity_type].join(' ');
      }),
    );
    const shown = (await getAllActivities()).map((row) => [dayOf(row), row.distance_m, row.activity_type]);
    return { recordings: recordings.sort(), shown };
  });

test.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])(
  'story %s: whichever phone reads which device, and whatever is interrupted, all phones end up with everything',
  async (story) => {
    services.reset();
    const { next: chance, pick } = seeded(`three phones ${story}`);
    const phones = [await sharingPhone(services), await sharingPhone(services), await sharingPhone(services)];
    const devices = [1, 2].flatMap((day) => outing(day, story * 2 + day)).filter(() => chance() < 0.7);
    const deletedDays = new Set<number>();

    const jobs = {
      async read() {
        const device = pick(devices);
        const isWhole = chance() < 0.6;
        await addRecording({ id: device.id, ...(isWhole ? device.whole : device.half) });
        device.isWhole ||= isWhole;
      },
      exchange: runTalvorSync,
      exchangeAgain: runTalvorSync,
      async edit() {
        const rows = await getAllActivities();
        const [sport, row] = [pick(['Gravel', 'Mountain biking']), rows.length ? pick(rows) : null];
        const updated_at = phones[0]!.clock.now();
        if (row) await updateImportedActivity(row.id, { activity_type: sport, updated_at });
      },
      async choice() {
        const others = (await getAllRecordings()).filter(({ beside }) => beside);
        if (others.length) await showInList(pick(others).id);
      },
      async deletion() {
        const [shown, rows] = [await getAllActivities(), await getAllRecordings()];
        if (!rows.length || chance() < 0.5) return;
        const [outing, recording] = [pick(shown), pick(rows)];
        const isWholeOuting = chance() < 0.5;
        deletedDays.add(dayOf(isWholeOuting ? outing : recording));
        await (isWholeOuting ? deleteOuting(outing) : deleteActivity(recording.id));
      },
    };
    const run = async (phone: TestPhone, job: () => Promise<unknown>, mishap = NONE) => {
      for (const { clock } of phones) await clock.advance(HOUR_MS);
      return inNewPage(phone, job, mishap);
    };
    let backup: unknown;
    const loseHalf = () => {
      const { accounts } = services.stateOf('talvor') as { accounts: Map<string, Account> };
      const blobs = accounts.get('secret')?.blobs ?? new Map();
      for (const [at, name] of [...blobs.keys()].entries()) if (at % 2) blobs.delete(name);
    };
    for (let step = 0; step < 25 && devices.length; step++) {
      const closesAfter = chance() < 0.3 ? Math.floor(chance() * 25) : Number.POSITIVE_INFINITY;
      const losesAnswer = chance() < 0.3 ? Math.ceil(chance() * 9) : 0;
      await run(pick(phones), pick(Object.values(jobs)), { closesAfter, losesAnswer });
      // The server's disk was replaced, a backup was restored, and a part of that backup was damaged.
      if (step === 10) services.reset();
      if (step === 15) backup = structuredClone(services.stateOf('talvor'));
      if (step === 20) Object.assign(services.stateOf('talvor') as object, backup);
      if (step === 22) loseHalf();
    }
    for (const job of [adoptOrphanGpx, runTalvorSync, runTalvorSync, runTalvorSync])
      for (const phone of phones) expect(await run(phone, job)).toBe(true);

    const late = await sharingPhone(services);
    await on(late, runTalvorSync);
    const library = await libraryOn(phones[0]!);
    for (const phone of [...phones, late]) expect(await libraryOn(phone)).toEqual(library);
    for (const { day, isWhole, whole } of devices.filter((one) => one.isWhole && !deletedDays.has(one.day))) {
      const sizes = [whole.fit?.length, new TextEncoder().encode(whole.gpx).length];
      const found = library.recordings.find((text) => sizes.some((size) => text.includes(` ${size} `)));
      expect([day, isWhole, found]).toEqual([day, true, expect.any(String)]);
      expect(library.shown.filter(([shownDay]) => shownDay === day)).toHaveLength(1);
    }
  },
);
