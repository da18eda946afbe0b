import { beforeEach, expect, test } from 'vitest';
import { fmtDate } from '../../base/dates.ts';
import { sleep } from '../../phone/clock.ts';
import { installPhone } from '../../phone/phone.ts';
import { settled } from '../../phone/test/testClock.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toGpx } from '../../virtual/generator/encodeGpx.ts';
import { parseFit } from '../formats/fitActivity.ts';
import { addRecording } from '../import/addRecording.ts';
import { deleteActivity } from '../import/deletedActivities.ts';
import { getActivity, markActivitySynced, type NewActivityRow } from '../store/activityStore.ts';
import { type ActivityList, createActivityList } from './activityList.ts';
import { adoptOrphanGpx } from './adoptOrphanGpx.ts';
import { askToDelete } from './deleteListed.ts';
import { growActivityList, neighbors, setActivityList } from './listSnapshot.ts';
// Imported here, because the first track would otherwise load it, and no test waits for that.
import '../outings/trackFunctions.ts';

let phone: TestPhone;
let list: ActivityList;
beforeEach(() => {
  phone = installTestPhone();
  list = createActivityList();
});

const folder = () => `${phone.files.documents}/activities`;
const track = ({
  minutes = 30,
  heartRate = 140,
} = {}) => `<gpx><metadata><time>2026-05-01T07:00:00Z</time></metadata>
  <trk><name>Running</name><extensions><avg_hr>${heartRate}</avg_hr></extensions><trkseg>
  <trkpt lat="48" lon="2"><time>2026-05-01T07:00:00Z</time></trkpt>
  <trkpt lat="48.0001" lon="2"><time>${new Date(Date.UTC(2026, 4, 1, 7, minutes)).toISOString()}</time></trkpt>
  </trkseg></trk></gpx>`;

const store = (count: number, fields: Partial<NewActivityRow> = {}) =>
  Promise.all(
    Array.from({ length: count }, (_, at) =>
      markActivitySynced({
        id: `a${at}`,
        synced_at: 1,
        gpx_path: '',
        date: new Date(Date.UTC(2026, 0, 1 + at)).toISOString(),
        duration_s: 600,
        distance_m: 1000 + at,
        d_plus: 0,
        activity_type: 'Running',
        ...fields,
      }),
    ),
  );
const shownIds = () => list.get().items.map(({ id }) => id);
/** Waits for everything that the list does in the background. */
const quiet = async () => {
  for (let turn = 0; turn < 50; turn++) await settled();
};

test('adopts stray track files, but neither junk nor known ones', async () => {
  await store(1, { id: 'icu:42' });
  await markActivitySynced({ ...(await row('gone')) });
  await deleteActivity('gone');
  await phone.files.makeFolder(folder());
  for (const name of ['stray', 'icu_42', 'gone', 'unreadable']) {
    await phone.files.writeText(`${folder()}/${name}.gpx`, track());
  }
  await phone.files.writeText(`${folder()}/junk.gpx`, track({ minutes: 1 }));
  const fit = toFit(generateActivity('hike', 1, { minutes: 30 }));
  await phone.files.writeBytes(`${folder()}/stray.fit`, fit);
  const messages = parseFit(fit).summary;
  phone.files.fail = (operation, path) => operation === 'readText' && path.endsWith('unreadable.gpx');
  await list.load();
  await quiet();
  expect(shownIds().sort()).toEqual(['icu:42', 'stray']);
  const files = (await phone.files.list(folder())).map(({ name }) => name);
  expect(files.sort()).toEqual(['stray.fit', 'stray.gpx', 'unreadable.gpx']);
  expect(list.get().items.find(({ id }) => id === 'stray')).toMatchObject({
    activity_type: 'Running',
    duration_s: messages.moving_time,
    d_plus: messages.ascent,
    metrics: { avgHr: 140 },
  });
});

test('an activity gets the duration of its files, unless it came from a training log', async () => {
  const path = `${folder()}/a0.gpx`;
  await phone.files.makeFolder(folder());
  await phone.files.writeText(path, track());
  await store(1, { gpx_path: path, duration_s: 99 });
  await store(1, { id: 'icu:1', gpx_path: path, duration_s: 99, date: '2026-05-01T09:00:00' });
  await list.load();
  await quiet();
  const lengths = () => Object.fromEntries(list.get().items.map(({ id, duration_s }) => [id, duration_s]));
  expect(lengths()).toEqual({ a0: 1800, 'icu:1': 99 });
  await list.load();
  expect(lengths()).toEqual({ a0: 1800, 'icu:1': 99 });
});

test.each([
  ['that comes from a file on another phone is kept', track(), 5500],
  [
    'that differs from its own file is corrected',
    track().replace('<avg_hr>', '<distance>6200</distance><avg_hr>'),
    6200,
  ],
  [
    'that was measured across gaps is measured again',
    track().replace('</trkseg>', '</trkseg><trkseg></trkseg>'),
    11,
  ],
])('a distance %s', async (_, text, expected) => {
  const path = `${folder()}/a0.gpx`;
  await phone.files.makeFolder(folder());
  await phone.files.writeText(path, text);
  await store(1, { gpx_path: path, distance_m: 5500 });
  await list.load();
  await quiet();
  expect(list.get().items).toMatchObject([{ distance_m: expected, metrics: { distanceM: expected } }]);
});

test('an ascent that an earlier version added up from wavering elevations is corrected, and a device’s own is kept', async () => {
  const path = `${folder()}/a0.gpx`;
  await phone.files.makeFolder(folder());
  const heights = Array.from({ length: 600 }, (_, second) => 100 + (second % 2));
  const points = heights.map(
    (height, second) =>
      `<trkpt lat="48" lon="2"><ele>${height}</ele><time>${new Date(Date.UTC(2026, 4, 1, 7, 0, second)).toISOString()}</time></trkpt>`,
  );
  await phone.files.writeText(path, `<gpx><trk><trkseg>${points.join('')}</trkseg></trk></gpx>`);
  await store(1, { id: 'read', gpx_path: path, d_plus: 300 });
  await store(1, { id: 'reported', gpx_path: path, d_plus: 40 });
  const ride = generateActivity('ride', 1, { minutes: 30 });
  const fit = toFit(ride);
  const byDevice = parseFit(fit).summary.ascent!;
  await phone.files.writeText(`${folder()}/b0.gpx`, toGpx(ride));
  await phone.files.writeBytes(`${folder()}/b0.fit`, fit);
  await store(1, { id: 'device', gpx_path: `${folder()}/b0.gpx`, d_plus: byDevice });
  await list.load();
  await quiet();
  const ascents = ['read', 'reported', 'device'].map(async (id) => (await getActivity(id))?.d_plus);
  expect(await Promise.all(ascents)).toEqual([0, 40, byDevice]);
});

test('shows the first stray tracks while the rest are read, even if the reading began elsewhere', async () => {
  await phone.files.makeFolder(folder());
  for (let day = 1; day <= 6; day++) {
    await phone.files.writeText(
      `${folder()}/a${day}.gpx`,
      track().replaceAll('2026-05-01', `2026-05-0${day}`),
    );
  }
  const { readText } = phone.files;
  phone.files.readText = async (path) => {
    await sleep(phone.clock, 500);
    return readText(path);
  };
  const adopting = adoptOrphanGpx();
  const counts = new Set<number>();
  list.subscribe(() => counts.add(list.get().items.length));
  list.open();
  await phone.clock.during(adopting);
  await phone.clock.advance(2000);
  await quiet();
  expect(counts).toContain(6);
  expect([...counts].filter((count) => count > 0 && count < 6)).not.toEqual([]);
});

test('an open list follows the library, except while the user looks further down or at an activity', async () => {
  const add = async (...days: number[]) => {
    for (const day of days) {
      const gpx = track().replaceAll('2026-05-01', `2026-05-0${day}`);
      await addRecording({ id: `a${day}`, gpx });
    }
    await later();
  };
  const later = async () => {
    await phone.clock.advance(2000);
    await quiet();
  };
  const leave = list.open();
  await quiet();
  await add(1, 2);
  expect(shownIds()).toEqual(['a2', 'a1']);
  list.scrolledTo(300);
  await add(3);
  await deleteActivity('a1');
  await later();
  expect(shownIds()).toEqual(['a2', 'a1']);
  list.scrolledTo(0);
  await later();
  expect(shownIds()).toEqual(['a3', 'a2']);
  leave();
  await add(4);
  expect(shownIds()).toEqual(['a3', 'a2']);
});

test('is empty only when no stray file turns up either', async () => {
  await phone.files.makeFolder(folder());
  await phone.files.writeText(`${folder()}/a.gpx`, track());
  let wasEmpty = false;
  list.subscribe(() => {
    const { items, isNew } = list.get();
    wasEmpty ||= !items.length && !isNew;
  });
  await list.load();
  await quiet();
  expect([shownIds(), wasEmpty]).toEqual([['a'], false]);

  installTestPhone();
  const other = createActivityList();
  await other.load();
  await quiet();
  expect(other.get().isNew).toBe(false);
});

const row = async (id: string): Promise<NewActivityRow> => ({
  id,
  synced_at: 1,
  gpx_path: '',
  date: '',
  duration_s: 600,
  distance_m: 1000,
  d_plus: 0,
  activity_type: '',
});

test('loads page by page, and as many pages again when the user comes back', async () => {
  await store(70);
  await list.load();
  expect(shownIds()).toHaveLength(30);
  await Promise.all([list.loadMore(), list.loadMore()]);
  expect(shownIds()).toHaveLength(60);
  await list.load();
  expect(shownIds()).toHaveLength(60);
  await list.loadMore();
  await list.loadMore();
  expect(new Set(shownIds()).size).toBe(70);
  expect(list.get()).toMatchObject({ hasMore: false, isLoadingMore: false, isNew: false });
});

test('a full page of new activities on top does not end the list', async () => {
  await store(60);
  await list.load();
  await Promise.all(
    Array.from({ length: 30 }, async (_, at) =>
      markActivitySynced({ ...(await row(`new${at}`)), date: '2027-01-01' }),
    ),
  );
  await list.loadMore();
  expect(shownIds()).toHaveLength(60);
  await list.loadMore();
  expect(new Set(shownIds()).size).toBe(90);
});

test('only the latest choice is shown', async () => {
  await store(40);
  await store(1, { id: 'sail', activity_type: 'Sailing', distance_m: 5000 });
  await Promise.all([list.load(), list.sortBy('distance', false)]);
  expect(shownIds().slice(0, 2)).toEqual(['a0', 'a1']);
  await list.sortBy('distance', false);
  expect(list.get()).toMatchObject({ sortKey: 'date', descending: true });
  await list.showSport('Sailing');
  expect(shownIds()).toEqual(['sail']);
  phone.openDatabase.fail = true;
  await list.showSport('');
  expect(phone.dialogs.open?.title).toBe('The activities could not be read');
  expect(list.get().isNew).toBe(false);
});

test('sorts by values that only the files have, and reads each file once', async () => {
  await phone.files.makeFolder(folder());
  for (const [name, heartRate] of [
    ['low', 120],
    ['high', 160],
  ] as const) {
    const path = `${folder()}/${name}.gpx`;
    await phone.files.writeText(path, track({ heartRate }));
    await markActivitySynced({ ...(await row(name)), gpx_path: path });
  }
  const messages: string[] = [];
  list.subscribe(() => messages.push(list.get().progress));
  await list.sortBy('avgHr', true);
  expect(shownIds()).toEqual(['high', 'low']);
  expect(messages).toEqual(expect.arrayContaining(['Reading 1 of 2…', 'Reading 2 of 2…']));
  expect(list.get().progress).toBe('');
  phone.files.fail = (operation) => operation === 'readText';
  await list.load();
  expect(list.get().items[0]?.metrics.avgHr).toBe(160);
});

test('a deletion also deletes the files, and reports a failure', async () => {
  await phone.files.makeFolder(folder());
  await phone.files.writeText(`${folder()}/a.gpx`, track());
  await phone.files.writeText(`${folder()}/a.fit`, 'FIT');
  await phone.files.writeText(`${folder()}/a.sml`, 'SML');
  await list.load();
  await quiet();
  const [activity] = list.get().items;
  if (!activity) throw new Error('Nothing is listed');

  await askToDelete(activity, list.load);
  expect(phone.dialogs.open?.message).toBe(
    `Delete the activity from ${fmtDate(activity.date)}?\n\nA later sync won’t bring it back.`,
  );
  phone.openDatabase.fail = true;
  await phone.dialogs.press('Delete');
  await quiet();
  expect(phone.dialogs.open?.title).toBe('Error');
  expect(await phone.files.exists(`${folder()}/a.gpx`)).toBe(true);

  phone.openDatabase.fail = false;
  await askToDelete(activity, list.load);
  await phone.dialogs.press('Delete');
  await quiet();
  expect(shownIds()).toEqual([]);
  expect(await phone.files.list(folder())).toEqual([]);
});

test('the question before deleting one of two equal commutes gives its time', async () => {
  for (const hour of ['08', '17'])
    await store(1, { id: hour, date: `2026-05-04T${hour}:05:00`, distance_m: 6000 });
  await list.load();
  await askToDelete(list.get().items[0]!, list.load);
  expect(phone.dialogs.open?.message).toContain('from 04/05/2026 17:05 (Running, 6.0\u00a0km)?');
});

test.each([
  ['Show that one instead', 1],
  ['Delete both', 0],
])(
  'before one of two recordings of an outing is deleted, the user learns of the other: %s',
  async (choice, left) => {
    await store(2, { date: '2026-05-01T08:00:00.000Z', distance_m: 15_100, device: 'eTrex 32x' });
    await list.load();
    await quiet();
    expect(shownIds()).toHaveLength(1);
    await askToDelete(list.get().items[0]!, list.load);
    expect(phone.dialogs.open?.message).toContain('eTrex 32x recorded this too (15.1\u00a0km).');
    await phone.dialogs.press(choice);
    await quiet();
    expect(shownIds()).toHaveLength(left);
  },
);

test('reports when a deleted activity stays in the training log', async () => {
  await markActivitySynced({ ...(await row('icu:1')), date: '2026-05-01' });
  await list.load();
  await askToDelete(list.get().items[0]!, list.load);
  expect(phone.dialogs.open?.message).toContain('This also deletes it permanently from intervals.icu.');
  await phone.dialogs.press('Delete');
  await quiet();
  expect(shownIds()).toEqual([]);
  expect(phone.dialogs.open?.message).toContain('could not be deleted from intervals.icu');
});

test('shows all sports again when the last activity of the chosen sport is deleted', async () => {
  await store(2);
  await store(1, { activity_type: 'Sailing' });
  await list.showSport('Sailing');
  expect(shownIds()).toEqual(['a0']);
  await deleteActivity('a0');
  await list.load();
  await quiet();
  expect([list.get().sport, shownIds()]).toEqual(['', ['a1']]);
});

test('knows the activities before and after one, even after a reload', async () => {
  expect(neighbors('a1')).toEqual({ prev: null, next: null });
  await store(3);
  await list.load();
  setActivityList(list.get().items, 'a1');
  expect(neighbors('a1')).toMatchObject({ prev: { id: 'a2' }, next: { id: 'a0' } });
  expect(neighbors('a2').prev).toBeNull();

  installPhone({ ...phone });
  neighbors('a1');
  await expect.poll(() => neighbors('a1')).toMatchObject({ prev: { id: 'a2' }, next: { id: 'a0' } });
});

test('the user can go on to the next activity where a page of the list ends', async () => {
  await store(35);
  await list.load();
  setActivityList(list.get().items, 'a5', async () => {
    await list.loadMore();
    return list.get().items;
  });
  expect(neighbors('a5').next).toBeNull();
  await growActivityList();
  expect(neighbors('a5').next).toMatchObject({ id: 'a4' });
});
