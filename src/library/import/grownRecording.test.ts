/*
 * Imports one generated ride in cut, whole and altered forms and checks which recording the
 * library keeps. Most tests compare the library's rows, gear ledger and files, so a leftover of a
 * replaced recording shows up. The helpers look up the shared variable phone when they are called,
 * so a test can go on with a fresh or restarted phone.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toGpx, toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { getGearLedger } from '../gear/activityGear.ts';
import { newGear, setAssignments, upsertGear } from '../gear/gearStore.ts';
import { enrich } from '../list/metricsCache.ts';
import { getActivityPage, getAllActivities, updateActivityType } from '../store/activityStore.ts';
import { getDeletedOutings } from '../store/deletedActivities.ts';
import { importFitFromPath } from './importActivity.ts';

let phone: TestPhone;
// Without a bike assigned to cycling, the gear ledger would stay empty and couldn't show a ride
// counted twice.
beforeEach(async () => {
  phone = installTestPhone();
  await giveBike();
});

async function giveBike() {
  const bike = newGear('Bike', 'Bike');
  await upsertGear(bike);
  await setAssignments('Cycling', [bike.id]);
}

const ride = generateActivity('ride', 1, { startMs: Date.UTC(2026, 4, 1, 7, 30, 15), minutes: 40 });
const [fit, gpx] = [toFit(ride), toPlainGpx(ride)];
const half = <T extends Uint8Array | string>(file: T): T => file.slice(0, file.length / 2) as T;

const importing = async (content: Uint8Array | string) => {
  const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content;
  await phone.files.writeBytes('/Caches/picked', bytes);
  return importFitFromPath('/Caches/picked');
};

/** All that the library tells of its activities. */
async function library() {
  // The times of storing and the metrics are dropped from the rows, so that libraries filled in
  // different ways can be equal. Files count by name and size, not by content.
  const { items } = enrich(await getActivityPage({ sortKey: 'date', desc: true }));
  const files = await phone.files.list('/Documents/activities');
  return {
    rows: items.map(({ synced_at, updated_at, metrics, ...row }) => row),
    gear: (await getGearLedger()).map(({ distanceM, timeS }) => [distanceM, timeS]),
    files: files.map(({ name, size }) => `${name} ${size}`).sort(),
  };
}

/** The next start of the app, on what the last one left. */
function startAgain() {
  const { openDatabase, files, preferences } = phone;
  phone = Object.assign(installTestPhone(), { openDatabase, files, preferences });
  // These switches sit on objects taken over from the old phone, so they must be off before the
  // library can be read.
  files.fail = false;
  openDatabase.fail = false;
}

describe('the whole recording takes the place of one that came cut', () => {
  test.each([
    ['a FIT', half(fit), fit],
    ['a FIT that only lacks the summary at its end', fit.slice(0, -60), fit],
    ['a GPX', half(gpx), gpx],
    ['a GPX before its FIT', half(gpx), fit],
    ['a whole GPX, which lacks what its FIT tells', gpx, fit],
  ])('%s', async (_, cut, whole) => {
    const { id } = await importing(cut);
    expect(await importing(whole)).toMatchObject({ status: 'imported', id });
    const replaced = await library();
    expect(await importing(whole)).toMatchObject({ status: 'exists' });
    expect(await importing(cut)).toMatchObject({ status: 'exists' });
    expect(await library()).toEqual(replaced);
    // This phone has no bike, so its ledger can't serve for comparison. The gear is checked
    // against the replaced row instead: one entry with the whole ride's figures, and none left
    // from the cut one.
    phone = installTestPhone();
    await importing(whole);
    const { rows, files } = await library();
    expect([replaced.rows, replaced.files]).toEqual([rows, files]);
    expect(replaced.gear).toEqual([[rows[0]!.distance_m, rows[0]!.duration_s]]);
  });
});

test('what the user changed of it stays', async () => {
  const { id } = await importing(half(fit));
  await updateActivityType(id, 'Mountain biking');
  await importing(fit);
  expect(await getAllActivities()).toMatchObject([{ id, activity_type: 'Mountain biking' }]);
});

test.each([
  ['half a FIT tells what a whole GPX lacks', half(fit), gpx],
  [
    'a swim is no cut triathlon',
    half(toPlainGpx(ride, { name: 'Openwater swimming' })),
    toPlainGpx(ride, { name: 'Triathlon' }),
  ],
])('in doubt both stay: %s', async (_, part, whole) => {
  // findFuller answers 'other' for both: a mere track would replace the device's file, and only
  // one of the two sports is of the kind 'several'.
  await importing(part);
  expect(await importing(whole)).toMatchObject({ status: 'imported', isUpdate: false });
  expect(await getAllActivities()).toHaveLength(2);
  for (const file of [whole, part]) expect(await importing(file)).toMatchObject({ status: 'exists' });
});

test.each([
  ['two parts', [half(fit), gpx.slice(0, gpx.length * 0.8)]],
  ['a whole track and a part of the device’s file', [toGpx(ride), half(fit)]],
])(
  'of %s that were both kept, the device’s whole file leaves none, and their gear counts it once',
  async (_, parts) => {
    for (const part of parts) await importing(part);
    expect(await getAllActivities()).toHaveLength(2);
    await importing(fit);
    const { rows, gear, files } = await library();
    // Both files belong to the one remaining row. No deleted outing may be noted for the replaced
    // parts, as it could keep the ride from being added again.
    expect([rows.length, files.length, await getDeletedOutings()]).toEqual([1, 2, []]);
    expect(gear).toEqual([[rows[0]!.distance_m, rows[0]!.duration_s]]);
  },
);

test.each([
  ['gives its place to a device’s file', '', true],
  ['stays where it tells the power', '<extensions><power>250</power></extensions>', false],
])('a mere track of another device %s', async (_, sensors, isReplaced) => {
  // Dropping 40 samples and moving the rest by 0.0002 degrees, about 22 metres, keeps the tracks
  // from matching, so findFuller decides by device files and sensors.
  const samples = ride.samples
    .slice(40)
    .map((sample) => ({ ...sample, latitude: sample.latitude! + 0.0002 }));
  const track = toPlainGpx({ ...ride, samples }).replaceAll('</trkpt>', `${sensors}</trkpt>`);
  await importing(track);
  expect(await importing(fit)).toMatchObject({ status: isReplaced ? 'imported' : 'exists' });
  expect((await library()).files).toHaveLength(isReplaced ? 2 : 1);
});

test('it is replaced whole or not at all, wherever the app is closed', async () => {
  await importing(half(fit));
  const before = await library();
  await importing(fit);
  const replaced = await library();
  const seen = new Set<boolean>();
  for (let steps = 0, isDone = false; !isDone; steps++) {
    phone = installTestPhone();
    await giveBike();
    await importing(half(fit));
    let left = steps;
    // With steps = 2, two changing operations pass and take left from 2 to 0; the third fails and
    // makes it -1. From then on reads fail too, as if the app were closed.
    const isClosed = (isStep: boolean) => left < 0 || (isStep && left-- <= 0);
    phone.files.fail = (operation) => isClosed(/^(write|move|remove|copy)/.test(operation));
    phone.openDatabase.fail = (_, sql) => isClosed(sql.startsWith('UPDATE'));
    await importing(fit).catch(() => {});
    // If left never fell below 0, the import ran to its end, and this was the last round.
    isDone = left >= 0;
    startAgain();
    const after = await library();
    const isReplaced = after.rows[0]?.duration_s === replaced.rows[0]!.duration_s;
    expect(after, `closed at step ${steps}`).toEqual(isReplaced ? replaced : before);
    seen.add(isReplaced);
  }
  // Some rounds must have ended before the change and some after it; otherwise the check above
  // would have met only one outcome.
  expect(seen.size).toBe(2);
});
