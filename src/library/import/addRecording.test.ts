/*
 * Generated rides are encoded as FIT or GPX, cut, shifted or doubled, and sent through
 * `addRecording` into a simulated phone. The checks then compare the outcome with what the library
 * holds: all recordings, the ones listed, the gear ledger and the files on disk. The tests share
 * one generated ride and the `phone` variable, which is replaced before each test. Several tests
 * install another phone midway to start with an empty library, and must set up the gear again if
 * they look at the ledger.
 */
import { isDeepStrictEqual } from 'node:util';
import { beforeEach, describe, expect, test } from 'vitest';
import { concat } from '../../base/bytes.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { type GeneratedActivity, generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toGpx, toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { parseAnyFit, parsedFitToGpx } from '../formats/fitActivity.ts';
import {
  clearActivityGear,
  getGearCredits,
  getGearLedger,
  recordActivityGear,
} from '../gear/activityGear.ts';
import { getAllGear, getAssignments, newGear, setAssignments, upsertGear } from '../gear/gearStore.ts';
import { adoptOrphanGpx } from '../list/adoptOrphanGpx.ts';
import {
  getAllActivities,
  getAllRecordings,
  markActivitySynced,
  updateActivityType,
} from '../store/activityStore.ts';
import { addRecording } from './addRecording.ts';
import { deleteActivity } from './deletedActivities.ts';
import { listSeparately, showInList } from './settle.ts';

let phone: TestPhone;
beforeEach(async () => {
  phone = installTestPhone();
  await setDefaultBike();
});

/**
 * Gives one bike to four sports, so that a listed outing of these sports leaves an entry in the
 * gear ledger. Hiking is left out, and the test about boots assigns its own gear to it.
 */
async function setDefaultBike() {
  const bike = newGear('Bike', 'Bike');
  await upsertGear(bike);
  for (const sport of ['Cycling', 'Indoor cycling', 'Openwater swimming', 'Triathlon'])
    await setAssignments(sport, [bike.id]);
}

/**
 * Months count from zero, so 4 is May, as in the date text of `logged`.
 */
const startMs = Date.UTC(2026, 4, 1, 7, 30, 15);
const ride = generateActivity('ride', 1, { startMs, minutes: 60 });
const indoors = generateActivity('indoorRide', 1, { startMs, minutes: 60 });

/** What a device recorded between these two minutes, this many metres to the side. */
function between(from: number, to: number, asideM = 0, activity = ride): GeneratedActivity {
  // Minutes count from the start of the activity: 20 and 40 become its start plus 1,200,000 ms and
  // plus 2,400,000 ms.
  const [startMs, endMs] = [from, to].map((minute) => activity.startMs + minute * 60_000) as [number, number];
  // Both ends are included. A degree of latitude is about 111,000 m, so 4 m to the side adds
  // 0.000036° and 3000 m adds 0.027°. Samples without a latitude stay without one.
  const samples = activity.samples
    .filter(({ timeMs }) => timeMs >= startMs && timeMs <= endMs)
    .map((sample) => ({ ...sample, latitude: sample.latitude && sample.latitude + asideM / 111_000 }));
  // Only the times and samples are cut. The rest, such as the laps, is still that of the full
  // activity.
  return { ...activity, startMs, endMs, samples };
}

/** From a device that recorded only the heart rate, this many seconds late. */
const indoorHeartRate = (lateS: number): Uint8Array => {
  // Swings between 100 and 160. With `lateS` 1, second 1 has the value that second 0 has without
  // the delay, so the two curves are equal but for one second.
  const pulseAt = (second: number) => Math.round(130 + 30 * Math.sin((second - lateS) / 200));
  const samples = indoors.samples.map((sample, at) => ({
    ...sample,
    ...{ distanceM: 0, speedMs: 0, powerW: null, cadence: null, heartRate: pulseAt(at) },
  }));
  return toFit({ ...indoors, samples });
};

/**
 * Derives the track from the FIT bytes themselves, so a FIT file that was cut short also gives a
 * short track.
 */
const filesOf = (fit: Uint8Array) => {
  const file = parseAnyFit(fit);
  return { fit, gpx: parsedFitToGpx(file, file.sport ?? '') };
};
const half = (activity: GeneratedActivity) => {
  // The cut is made in the bytes, not in the time, so the file stops abruptly and lacks whatever
  // is written at its end.
  const fit = toFit(activity);
  return filesOf(fit.slice(0, fit.length / 2));
};
type Files = { gpx: string; fit?: Uint8Array };
/**
 * Uses the given id as the source's id. Adding the same files under another id therefore shows
 * whether they are recognised by their content.
 */
const add = async (id: string, files: Files) => (await addRecording({ id, ...files })).outcome;
/**
 * Holds just the recordings that the list shows, while `getAllRecordings` also returns those kept
 * beside them. Sorted, so that the order of the list doesn't matter.
 */
const listed = async () => (await getAllActivities()).map(({ id }) => id).sort();

/**
 * `whole` has the FIT file and the track made from it, `track` has a GPX text alone. The number of
 * files expected on disk depends on this.
 */
const [whole, track] = [filesOf(toFit(ride)), { gpx: toPlainGpx(ride) }];

describe('the most complete copy of a recording is kept', () => {
  // Each case holds a name, the lesser copy and the fuller one. The fuller copy must contain the
  // lesser one completely, or both would be kept.
  const cases: [string, Files, Files][] = [
    ['half a FIT file', half(ride), whole],
    ['a FIT file that only lacks the summary at its end', filesOf(whole.fit.slice(0, -60)), whole],
    ['half a track', { gpx: track.gpx.slice(0, track.gpx.length / 2) }, track],
    ['only its track', track, whole],
    ['its track without elevations', { gpx: track.gpx.replace(/<ele>.*?<\/ele>/g, '') }, track],
    ['a FIT file without its laps', filesOf(toFit({ ...ride, laps: [] })), whole],
    ['the watch’s own track', { gpx: toGpx(ride) }, whole],
    ['a part from the middle', filesOf(toFit(between(20, 40))), whole],
    ['half an indoor ride', half(indoors), filesOf(toFit(indoors))],
  ];
  test.each(cases)('%s', async (_, part, all) => {
    await add('first', part);
    // The row keeps its id and grows. Afterwards both copies are known, even under another id.
    expect(await add('first', all)).toBe('more');
    expect(await add('again', part)).toBe('known');
    expect(await add('again', all)).toBe('known');
    const [row, ...others] = await getAllRecordings();
    expect([row!.id, others]).toEqual(['first', []]);
    // A FIT file is stored together with its track, which makes two files; a track alone makes
    // one. More would mean that the files of the lesser copy were left behind.
    expect(await phone.files.list('/Documents/activities')).toHaveLength(all.fit ? 2 : 1);
    // The single entry must have the figures of the grown row, so the part's distance is neither
    // kept nor added on top.
    expect(await getGearLedger()).toMatchObject([{ distanceM: row!.distance_m, timeS: row!.duration_s }]);
  });
});

describe('a file that contains its track twice is one ride', () => {
  const sensors = '<extensions><hr>140</hr></extensions></trkpt>';
  // Puts a heart rate into each point, so that the doubled tracks repeat sensor values as well as
  // positions.
  const track = { gpx: toPlainGpx(ride).replaceAll('</trkpt>', sensors) };
  const trk = /<trk>[\s\S]*<\/trk>/.exec(track.gpx)![0];
  const segment = /<trkseg>[\s\S]*<\/trkseg>/.exec(trk)![0];
  const withTrack = (more: string) => ({ gpx: track.gpx.replace('</trk>', `</trk>${more}`) });
  // Without the global flag, `replace` removes just the first point. The line below adds the flag
  // to collect all of them.
  const firstPoint = /<trkpt[\s\S]*?<\/trkpt>/;
  const points = trk.match(new RegExp(firstPoint, 'g'))!;
  const trackOf = (some: readonly string[]) => trk.replace(segment, `<trkseg>${some.join('')}</trkseg>`);
  // May be a fraction, which `slice` cuts off in the same way at the end of one part and the start
  // of the next. Ten points are cut at 3 and 6, so no point is lost or repeated.
  const third = points.length / 3;
  const parts = [0, 1, 2].map((at) => trackOf(points.slice(at * third, (at + 1) * third))).join('');
  // Both hold two thirds of the points and share the middle third. The case that uses them puts
  // the late part first, so the file isn't in order of time either.
  const [early, late] = [points.slice(0, 2 * third), points.slice(third)];
  const fewPoints = points.filter((_, at) => at % 10 === 0);
  // The second device starts two minutes later and runs 8 m to the side. Minute 62 lies past the
  // end of the ride, so its samples stop with the ride.
  const other = /<trk>[\s\S]*<\/trk>/.exec(toPlainGpx(between(2, 62, 8)))![0];
  const cases: [string, Files, Files][] = [
    ['as two tracks', track, withTrack(trk)],
    ['as two segments', track, { gpx: track.gpx.replace(segment, segment + segment) }],
    ['the second time without its first point', track, withTrack(trk.replace(firstPoint, ''))],
    [
      'the first time without its first point',
      track,
      { gpx: track.gpx.replace(segment, segment.replace(firstPoint, '') + segment) },
    ],
    ['with rounded positions', track, withTrack(trk.replace(/(l(?:at|on)="-?\d+\.\d{4})\d*/g, '$1'))],
    ['with its times shifted by rounding', track, withTrack(trk.replace(/(\.\d+)?Z/g, '.7Z'))],
    ['from two devices', track, withTrack(other)],
    [
      'the first time with few points',
      track,
      { gpx: track.gpx.replace('<trk>', `${trackOf(fewPoints)}<trk>`) },
    ],
    ['twice in parts', track, { gpx: track.gpx.replace(trk, parts + parts) }],
    ['in parts that overlap', track, { gpx: track.gpx.replace(trk, trackOf(late) + trackOf(early)) }],
    [
      'and as a route',
      track,
      withTrack(trk.replaceAll('trkseg', 'x').replaceAll('trkpt', 'rtept').replaceAll('trk', 'rte')),
    ],
    ['in a FIT file', whole, filesOf(concat(whole.fit, whole.fit))],
    [
      'in a FIT file of an indoor ride',
      filesOf(toFit(indoors)),
      filesOf(concat(toFit(indoors), toFit(indoors))),
    ],
  ];
  test.each(cases)('%s', async (_, sound, twice) => {
    expect(await add('sound', sound)).toBe('new');
    const [row] = await getAllRecordings();
    // Doubling a track adds nothing new, so the doubled file counts as contained in the sound one.
    expect(await add('twice', twice)).toBe('known');
    // On an empty phone, the doubled file is read on its own. Its figures are then compared with
    // those of the sound file from the phone before.
    phone = installTestPhone();
    await add('twice', twice);
    const [read] = await getAllRecordings();
    // The ratio may differ from 1 by less than 0.005. A distance counted twice would give 2.
    for (const name of ['start_ms', 'duration_s', 'distance_m'] as const)
      expect(read![name]! / row![name]!, name).toBeCloseTo(1, 2);
    expect(await add('sound', sound)).toBe('known');
  });
});

// The last entry of a case names the ids that are listed. Two ids mean two outings; one id means
// that the other recording is kept beside it.
test.each([
  ['half a FIT file and a complete track', half(ride), track, ['other']],
  [
    'a complete track with power and a FIT file without',
    { gpx: track.gpx.replaceAll('</trkpt>', '<extensions><power>250</power></extensions></trkpt>') },
    filesOf(toFit({ ...ride, samples: ride.samples.map((sample) => ({ ...sample, powerW: null })) })),
    ['other'],
  ],
  [
    'the swim of a triathlon',
    { gpx: toPlainGpx(between(0, 20), { name: 'Openwater swimming' }) },
    { gpx: toPlainGpx(ride, { name: 'Triathlon' }) },
    ['one', 'other'],
  ],
  ['another device’s recording', filesOf(toFit(between(2, 58, 4))), whole, ['other']],
  ['a friend’s recording, elsewhere', filesOf(toFit(between(2, 60, 3000))), whole, ['one', 'other']],
  ...['Evening', 'Hiking'].map((name): [string, Files, Files, string[]] => [
    `a track called ${name}, and a part of it from the bike computer`,
    { gpx: toPlainGpx(ride, { name }) },
    filesOf(toFit(between(2, 40, 4))),
    ['one'],
  ]),
  ['two devices with the same strap', filesOf(indoorHeartRate(0)), filesOf(indoorHeartRate(1)), ['other']],
  [
    'the way out and the way back',
    filesOf(toFit(between(0, 20))),
    filesOf(toFit(between(30, 60))),
    ['one', 'other'],
  ],
] satisfies [string, Files, Files, string[]][])(
  'both are kept in either order, and an outing is listed once: %s',
  async (_, one, other, shown) => {
    for (const isReversed of [false, true]) {
      phone = installTestPhone();
      await setDefaultBike();
      const incoming: [string, Files][] = [
        ['one', one],
        ['other', other],
      ];
      // `reverse` changes `incoming` itself, so the loop at the end of this round also runs in the
      // reversed order.
      for (const [id, files] of isReversed ? incoming.reverse() : incoming) await add(id, files);
      expect([await listed(), (await getAllRecordings()).length]).toEqual([shown, 2]);
      // Without a comparator, numbers are sorted as text. This is enough here, because both sides
      // of the comparison are sorted alike.
      const metres = (await getAllActivities()).map(({ distance_m }) => distance_m).sort();
      // Only listed recordings count for gear. A recording kept beside another must not add its
      // distance.
      expect((await getGearLedger()).map(({ distanceM }) => distanceM).sort()).toEqual(metres);
      // Once both are stored, each is recognised as its own copy, whichever of them is listed.
      for (const [id, files] of incoming) expect(await add(id, files)).toBe('known');
    }
  },
);

test('a handheld calls everything a hike: others know the sport better', async () => {
  await add('phone', { gpx: toPlainGpx(ride, { name: 'Evening' }) });
  await add('handheld', { gpx: toPlainGpx(between(0, 50, 4), { name: 'Hiking' }) });
  await add('bike', filesOf(toFit(between(2, 40, -4))));
  expect(await getAllActivities()).toMatchObject([{ id: 'phone', activity_type: 'Cycling' }]);

  phone = installTestPhone();
  // This row has a sport but no track. The handheld's track then takes its place in the list,
  // while the sport still comes from the log.
  await markActivitySynced(logged(1));
  await add('handheld', { gpx: toPlainGpx(ride, { name: 'Hiking' }) });
  expect(await getAllActivities()).toMatchObject([{ id: 'handheld', activity_type: 'Cycling' }]);
});

test('a sport that another phone’s older version doesn’t know is read from the track', async () => {
  await add('there', whole);
  const [there] = await getAllActivities();
  // The energy of 7 marks what came from the other phone: `ifNewer` drops the unknown sport but
  // keeps the other values. The old id in this row has no effect, because `add` sets the id last.
  const reported = { ...there!, activity_type: 'Unspecified sport', energy_kcal: 7 };
  installTestPhone();
  await addRecording({ id: 'here', ...whole, reported });
  expect(await getAllActivities()).toMatchObject([{ activity_type: 'Cycling', energy_kcal: 7 }]);
});

// The numbers are the first and last minute from the bike computer. The hike covers 0 to 50, so 0
// to 40 stays within it, while 10 to 60 goes on past its end.
test.each([
  ['behind the hike', 0, 40],
  ['in its place', 10, 60],
])(
  'a ride that a handheld called a hike no longer counts for boots once the bike computer’s recording is %s',
  async (_, from, to) => {
    const boots = newGear('Boots', 'Shoes');
    await upsertGear(boots);
    await setAssignments('Hiking', [boots.id]);
    await add('handheld', { gpx: toPlainGpx(between(0, 50), { name: 'Hiking' }) });
    expect(await getGearLedger()).toMatchObject([{ gearId: boots.id }]);
    await add('bike', filesOf(toFit(between(from, to, 4))));
    // Must be read before the next line gives Cycling to the boots. From then on, gear looked up
    // afresh by sport would be the boots, so the bike in the ledger shows that the earlier credit
    // is carried over.
    const [bike] = (await getAssignments()).get('Cycling')!;
    await setAssignments('Cycling', [boots.id]);
    // Lists one recording after the other. The distance must follow the one listed, while the gear
    // stays the same.
    for (const id of ['bike', 'handheld']) {
      await showInList(id);
      const [row] = await getAllActivities();
      expect(await getGearLedger()).toMatchObject([{ gearId: bike, distanceM: row!.distance_m }]);
    }
  },
);

test('the user’s changes to a part of a recording are kept when the rest comes', async () => {
  await add('ride', half(ride));
  // Differs from the sport in the stored file, which is how `grownRow` tells a user's choice from
  // a value that was read.
  await updateActivityType('ride', 'Mountain biking');
  await add('ride', whole);
  expect(await getAllActivities()).toMatchObject([{ id: 'ride', activity_type: 'Mountain biking' }]);
});

test('the gear that the user chose for one of two parts is kept when the whole recording comes', async () => {
  const own = newGear('Own bike', 'Bike');
  await upsertGear(own);
  await add('there', filesOf(toFit(between(0, 20))));
  // Gives the second part a later `synced_at`. `compare` sorts the parts by it, so the whole ride
  // takes over the row of "there", while the chosen gear belongs to "back".
  await phone.clock.advance(1000);
  await add('back', filesOf(toFit(between(30, 60))));
  const back = (await getAllActivities()).find(({ id }) => id === 'back')!;
  // The default bike was credited when the part was added, and has to go before the user's own
  // bike is recorded.
  await clearActivityGear('back');
  await recordActivityGear('back', own.id, back.distance_m, back.duration_s, back.date);
  await add('ride', whole);
  const [ride] = await getAllActivities();
  expect(await getGearLedger()).toMatchObject([{ gearId: own.id, distanceM: ride!.distance_m }]);
  expect((await getGearCredits()).map(({ date }) => date)).toContain(ride!.date);
});

test('the user chooses which recording is listed, and whether it was another outing', async () => {
  // Rounded to hundreds of metres: 20,040 m gives 200.
  const metresOf = async () => (await getGearLedger()).map(({ distanceM }) => Math.round(distanceM / 100));
  await add('watch', whole);
  expect(await add('phone', filesOf(toFit(between(10, 40, 4))))).toBe('beside');
  // Relies on the order of `getAllRecordings`, which gives the phone's row, begun ten minutes
  // later, before the watch's.
  const [part, all] = (await getAllRecordings()).map(({ distance_m }) => Math.round(distance_m / 100));
  await showInList('phone');
  expect([await listed(), await metresOf()]).toEqual([['phone'], [part]]);
  // A recording that arrives after the user's choice goes beside the chosen one instead of taking
  // its place.
  expect(await add('bike', filesOf(toFit(between(0, 60, -4))))).toBe('beside');
  await showInList('watch');
  expect([await listed(), await metresOf()]).toEqual([['watch'], [all]]);
  // Only the phone's recording becomes an outing of its own. The bike's stays beside the watch's,
  // so two of the three are listed.
  await listSeparately('phone');
  expect([await listed(), (await metresOf()).sort()]).toEqual([['phone', 'watch'], [part, all].sort()]);
});

test('a deleted recording isn’t added again, unlike the whole one that it was part of, or another one of the outing', async () => {
  const other = filesOf(toFit(between(1, 60, 4)));
  await add('part', half(ride));
  await deleteActivity('part');
  expect(await add('part', half(ride))).toBe('deleted');
  // The deletion covered half the ride, so the whole one counts as new, and gets the same id
  // because that is free again.
  expect(await add('part', whole)).toBe('new');
  await add('other', other);
  await deleteActivity('part');
  // The other device's recording stays, yet it doesn't let the deleted one return: the deletion
  // still matches that very recording.
  expect([await listed(), await add('part', whole)]).toEqual([['other'], 'deleted']);
  // As an earlier version stored it, without its pauses.
  const { gpx } = filesOf(toFit(between(0, 59, -4)));
  await add('paused', { gpx });
  const paused = (await getAllRecordings()).find(({ id }) => id === 'paused')!;
  // The track covers 59 minutes, or 3540 s. With 3000 s and no end time, the row alone would place
  // the end nine minutes too early.
  await markActivitySynced({ ...paused, duration_s: 3000, end_ms: null });
  await deleteActivity('paused');
  expect(await add('paused', { gpx })).toBe('deleted');
  // Removes the last recording of the outing. From here on, `isDeleted` finds none of it in the
  // library, so even a recording that was never seen before counts as deleted.
  await deleteActivity('other');
  expect(await add('third', filesOf(toFit(between(0, 58, -4))))).toBe('deleted');
  // Same hours, but 3 km away, so it belongs to another outing and the deletions don't apply.
  expect(await add('friend', filesOf(toFit(between(0, 58, 3000))))).toBe('new');
});

/**
 * A row as it comes from a training log. The distance is 20 km whatever the hours, and without a
 * path the row has no track.
 */
const logged = (hours: number, gpx_path = '') => ({
  ...{ id: 'icu:1', synced_at: 1, gpx_path, date: '2026-05-01T07:30:15', start_ms: startMs },
  ...{ duration_s: hours * 3600, distance_m: 20_000, d_plus: 0, activity_type: 'Cycling' },
});

test('the user’s own ride can still come after others from the same hours were deleted', async () => {
  // Moves both cuts forward to the next start of a point, so that the text stays well-formed when
  // the middle third is taken out.
  const [start, end] = [track.gpx.length / 3, (track.gpx.length * 2) / 3].map((at) =>
    track.gpx.indexOf('<trkpt', at),
  );
  const withPause = `${track.gpx.slice(0, start)}</trkseg><trkseg>${track.gpx.slice(end)}`;
  await add('friend', { gpx: toPlainGpx(between(0, 60, 3000)) });
  await deleteActivity('friend');
  expect(await add('paused', { gpx: withPause })).toBe('new');
  await deleteActivity('paused');

  phone = installTestPhone();
  // Eight hours from the same start cover the whole ride, so the overlap in time alone must not
  // make the ride count as deleted.
  await markActivitySynced(logged(8));
  await deleteActivity('icu:1');
  expect(await add('ride', whole)).toBe('new');
});

test('an activity from a training log never replaces a device’s file', async () => {
  const { gpx, fit } = filesOf(toFit(indoors));
  const path = '/Documents/activities/icu_1.gpx';
  await phone.files.writeText(path, gpx);
  await phone.files.writeBytes(path.replace('gpx', 'fit'), fit);
  // The row points at files with the same content as the watch's. `compare` doesn't take a logged
  // row as the whole, or the watch's recording would be answered with "known" and not listed.
  await markActivitySynced(logged(1, path));
  await add('watch', { gpx, fit });
  expect(await listed()).toEqual(['watch']);
});

test('files that can’t be read right now are neither lost nor replaced', async () => {
  const fileNames = async () => (await phone.files.list('/Documents/activities')).map(({ name }) => name);
  const [fit, stray] = ['/Documents/activities/stray.fit', '/Documents/activities/stray.gpx'];
  await add('track', { gpx: whole.gpx });
  await phone.files.writeBytes(fit, whole.fit);
  await phone.files.writeText(stray, whole.gpx);
  // Only the stray FIT file fails, while its track can still be read. Going by the track alone
  // would lose what the FIT file has in addition.
  phone.files.fail = (operation, path) => operation === 'readBytes' && path === fit;
  await adoptOrphanGpx();
  phone.files.fail = false;
  expect(await fileNames()).toContain('stray.fit');
  await adoptOrphanGpx();
  // The second pass can read both files. They complete the row "track", which now uses the stray
  // files, and its own old file is gone.
  expect([await listed(), (await fileNames()).sort()]).toEqual([['track'], ['stray.fit', 'stray.gpx']]);

  // With no stored file readable, `compare` can't tell what the first recording contains. The new
  // one must be kept as a second row, not replace it.
  phone.files.fail = (operation) => operation.startsWith('read');
  await add('bike', filesOf(toFit(between(0, 60, 4))));
  phone.files.fail = false;
  expect((await getAllRecordings()).length).toBe(2);

  await phone.files.writeBytes('/Documents/activities/empty.fit', whole.fit);
  await phone.files.writeText('/Documents/activities/empty.gpx', '');
  await adoptOrphanGpx();
  // An empty track gives neither date nor distance, so `addRecording` leaves the files in place,
  // as the FIT file may still be good.
  expect(await fileNames()).toContain('empty.fit');
});

test('a deleted activity from the training log doesn’t come back, even if its track couldn’t be deleted', async () => {
  const path = '/Documents/activities/icu_1.gpx';
  // Without times, the track can't be matched by its hours, and `add` has only the id to go by.
  await phone.files.writeText(path, track.gpx.replace(/<time>.*?<\/time>/g, ''));
  await markActivitySynced(logged(1, path));
  await deleteActivity('icu:1');
  await adoptOrphanGpx();
  expect([await getAllRecordings(), await phone.files.exists(path)]).toEqual([[], false]);
});

test('an outing that an earlier version listed twice is listed once, and counts once for its gear', async () => {
  await add('phone', filesOf(toFit(between(10, 40, 4))));
  await add('watch', whole);
  const [rows, [bike]] = [await getAllRecordings(), await getAllGear()];
  // Storing the rows without `beside` lists both again. The credits below then give the outing two
  // entries in the ledger.
  for (const { beside, ...row } of rows) await markActivitySynced(row);
  for (const { id, distance_m, duration_s, date } of rows)
    await recordActivityGear(id, bike!.id, distance_m, duration_s, date);
  // Makes sure that the doubled state really exists before the repair is checked.
  expect([(await listed()).length, (await getGearLedger()).length]).toEqual([2, 2]);
  await adoptOrphanGpx();
  expect([await listed(), (await getGearLedger()).length]).toEqual([['watch'], 1]);
});

test('whenever the app is closed, nothing is lost and nothing is stored twice', async () => {
  const other = filesOf(toFit(between(3, 57, 4)));
  const library = async () => ({
    rows: (await getAllRecordings()).map(({ id, beside, distance_m }) => [id, beside, distance_m]),
    gear: (await getGearLedger()).map(({ distanceM }) => distanceM),
    files: [...(await phone.files.sizesBelow('/Documents/activities')).values()].sort(),
  });
  // Each round lets one more step succeed before the app is closed. The loop ends with the first
  // round in which the import runs through.
  for (let steps = 0, isDone = false; !isDone; steps++) {
    phone = installTestPhone();
    await setDefaultBike();
    await add('other', other);
    await add('ride', half(ride));
    let left = steps;
    // Allows `steps` writing steps. With 2, two succeed, the third fails and sets `left` to -1,
    // and from then on reading fails too, as nothing runs in a closed app.
    const isClosed = (isStep: boolean) => left < 0 || (isStep && left-- <= 0);
    phone.files.fail = (operation) => isClosed(/^(write|move|remove|copy)/.test(operation));
    phone.openDatabase.fail = (_, sql) => isClosed(sql.startsWith('INSERT'));
    await add('ride', whole).catch(() => {});
    // `left` is negative only if a step was refused.
    isDone = left >= 0;
    const { openDatabase, files, preferences } = phone;
    // Starts the app again: the database, files and preferences survive, and everything else comes
    // from a new phone.
    phone = Object.assign(installTestPhone(), { openDatabase, files, preferences });
    files.fail = false;
    openDatabase.fail = false;
    const before = await getAllActivities();
    const isChanged = (await adoptOrphanGpx()) > 0;
    // The returned count must be above zero exactly when the list has changed, because a caller
    // can tell only from it whether to refresh.
    expect(isChanged, 'the list is refreshed').toBe(!isDeepStrictEqual(await getAllActivities(), before));
    await add('ride', whole);
    const { rows, gear, files: sizes } = await library();
    // Two recordings with a FIT file and a track each make four files, and their one outing counts
    // once for gear.
    expect([rows.length, gear.length, sizes.length], `closed at step ${steps}`).toEqual([2, 1, 4]);
    expect(await listed()).toEqual(['ride']);
  }
});
