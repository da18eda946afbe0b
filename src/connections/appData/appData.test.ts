/*
 * Moves app data between test phones and checks what a restore adds, keeps, merges or refuses.
 * Most tests fill one phone, save its data as bytes, install a second phone with its own content
 * and restore the bytes there. The library functions take no phone as an argument and act on the
 * one in use, so the order of the `installTestPhone` and `restoredFrom` calls decides which phone
 * an expectation looks at. Later tests break a save or restore off partway and check that another
 * try ends with the full content.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '../../base/calendarDays.ts';
import { getHistory } from '../../health/sleep/polarSleep.ts';
import { addManualWeight, loadWeightSeries } from '../../health/weight/weightSeries.ts';
import { fitPathForGpx, readGpxFile, writeFitFile, writeGpxFile } from '../../library/files/activityFiles.ts';
import { getActivityGears, getGearLedger, recordActivityGear } from '../../library/gear/activityGear.ts';
import {
  getAllGear,
  getAssignments,
  newGear,
  setAssignments,
  softDeleteGear,
  upsertGear,
} from '../../library/gear/gearStore.ts';
import { deleteActivity } from '../../library/import/deletedActivities.ts';
import { correctEarlier } from '../../library/import/earlierVersions.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import {
  getActivitiesMissingMetrics,
  getActivity,
  getAllActivities,
  getAllRecordings,
  markActivitySynced,
  saveActivityMetrics,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import { run as query } from '../../library/store/libraryDatabase.ts';
import { getTalvorTombstones } from '../../library/store/talvorUids.ts';
import { getLibraryGpx, listLibrary, saveToLibrary } from '../../navigation/routeLibrary.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { scenarioGet, scenarioSave } from '../../raceplan/savedPlans.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { activityRow, restoredFrom, savedAppData } from '../test/movedAppData.ts';
import { trackOf } from '../test/sharingPhones.ts';
import { backupAppDataToFile, timestampName } from './appDataBundle.ts';
import { openBundle } from './openBundle.ts';
import { applyAppDataBundle } from './restoreAppData.ts';

test('a season moves to an empty phone, without duplicates when restored twice and without passwords', async () => {
  const old = installTestPhone();
  const bike = newGear('Old "bike"', 'bike');
  await upsertGear(bike);
  await setAssignments('Running', [bike.id]);
  for (const id of ['20260501T080000', '20260502T080000']) {
    // The "é" takes two bytes in UTF-8, so a mistake in the text encoding on the way through the
    // archive would show in the comparison below.
    await writeGpxFile(id, `<gpx>é ${id}</gpx>`);
    await markActivitySynced(activityRow(id));
    await recordActivityGear(id, bike.id, 10_000, 3600);
  }
  // Base64 of the bytes 14 and 255. A byte of 255 can't occur in UTF-8, so the file survives only
  // if it is carried as bytes and never as text.
  await writeFitFile('20260501T080000', btoa('\x0e\xff'));
  await old.files.writeText('/Documents/activities/20260501T080000.sml', '<sml/>');
  // Only the first activity gets metrics. After the restore, the second must therefore be the only
  // one that still misses them.
  await saveActivityMetrics('20260501T080000', 1000, '{}', { avgHr: 150 });
  // This deletes an id that has no activity here, so the backup holds a deletion without a
  // matching row. The restore counts `stayDeleted: 0`.
  await deleteActivity('20260503T080000');
  const route = '<gpx><rte><rtept lat="48" lon="-4"/><rtept lat="48.1" lon="-4"/></rte></gpx>';
  const { id: routeId } = await saveToLibrary('Coast', route, { distanceM: 11_000, ascentM: 0, points: [] });
  await scenarioSave({ name: 'Brevet', ui: { gpx: route } });
  await addManualWeight('2026-05-01', 70);
  await old.preferences.setItem('corvell:themeMode', 'dark');
  // This entry and the next must stay behind: the check at the end finds no key that starts with
  // "thumb" or "talvor" on the new phone.
  await old.preferences.setItem('thumb_v1:/Documents/x.gpx', '[]');
  await old.preferences.setItem('talvor.sync.cfg', '{"url":"https://a","token":"top-secret"}');
  await old.secrets.set('service', 'me', 'top-secret');
  const backup = await savedAppData(old);
  expect(old.fileDialogs.savedAs[0]?.fileName).toMatch(/^dravik-data-\d{8}-\d{4}\.talvordata$/);

  const next = installTestPhone();
  expect(await restoredFrom(next, backup)).toMatchObject({ activities: 2, stayDeleted: 0, damaged: 0 });
  // The second restore of the same bytes finds everything in place, so it counts no activity and
  // no file. The expectations below run after both restores and would show any duplicate.
  expect(await restoredFrom(next, backup)).toMatchObject({ activities: 0, files: 0 });
  expect(await getAllActivities()).toHaveLength(2);
  const { files, preferences } = next;
  expect(await files.readText('/Documents/activities/20260501T080000.gpx')).toBe(
    '<gpx>é 20260501T080000</gpx>',
  );
  expect(await files.readBytes('/Documents/activities/20260501T080000.fit')).toEqual(Uint8Array.of(14, 255));
  expect(await files.exists('/Documents/activities/20260501T080000.sml')).toBe(true);
  expect((await getActivitiesMissingMetrics()).map(({ id }) => id)).toEqual(['20260502T080000']);
  expect((await getAllGear()).map(({ name }) => name)).toEqual(['Old "bike"']);
  // One entry of 10,000 m for each of the two activities. Four entries would mean that the second
  // restore had added the distances again.
  expect((await getGearLedger()).map(({ distanceM }) => distanceM)).toEqual([10_000, 10_000]);
  expect(await getAssignments()).toEqual(new Map([['Running', [bike.id]]]));
  expect((await listLibrary()).map(({ name }) => name)).toEqual(['Coast']);
  expect(await getLibraryGpx(routeId)).toBe(route);
  expect(await scenarioGet({ name: 'Brevet' })).toMatchObject({ scenario: { ui: { gpx: route } } });
  expect(await loadWeightSeries()).toMatchObject([{ date: '2026-05-01', weightKg: 70 }]);
  expect(await preferences.getItem('corvell:themeMode')).toBe('dark');
  expect((await preferences.keys()).filter((key) => /^(thumb|talvor)/.test(key))).toEqual([]);
});

// Gives each of four activities a different reason to be kept, replaced or refused, then does the
// same for gear, weights, settings and nights.
test('a phone in use keeps its newer data and gets what it lacks', async () => {
  const old = installTestPhone();
  const [bike, shoes] = [newGear('Bike', 'bike'), newGear('Shoes', 'shoes')];
  for (const gear of [bike, shoes]) await upsertGear(gear);
  const ids = ['20260501T080000', '20260502T080000', '20260503T080000', '20260504T080000'];
  const tracks = ids.map((id) => trackOf(activityRow(id)));
  for (const [at, id] of ids.entries()) await writeGpxFile(id, tracks[at]!);
  await markActivitySynced(...ids.map((id) => activityRow(id)));
  await recordActivityGear(ids[0]!, bike.id, 1, 1);
  await addManualWeight('2026-05-01', 70);
  await addManualWeight('2026-05-02', 71);
  await old.preferences.setItem('corvell:themeMode', 'dark');
  // `hours` sets the number of windows in a night, so two versions of one date can differ in
  // length as well as in beats used.
  const night = (day: number, beatsUsed: number, hours = 8) => ({
    date: `2026-05-0${day}`,
    beatsUsed,
    windows: Array(hours).fill({}),
  });
  await old.preferences.setItem(
    'polarsleep/history',
    JSON.stringify([night(1, 1), night(2, 2), night(4, 2)]),
  );
  const backup = await savedAppData(old);

  const inUse = installTestPhone();
  await markActivitySynced(
    ...[
      activityRow(ids[0]!, { activity_type: 'Sailing', updated_at: 2000 }),
      activityRow(ids[1]!, { activity_type: 'Walking', updated_at: 500, gpx_path: '' }),
      activityRow(ids[2]!),
      // The training log reported what the old phone's watch recorded.
      activityRow('icu:7', {
        date: '2026-05-04T08:00:00',
        start_ms: Date.parse('2026-05-04T08:00:00Z'),
        gpx_path: '',
      }),
    ],
  );
  // The backup still holds this activity with its track. It must be counted as `stayDeleted`, and
  // its GPX file must not come back either.
  await deleteActivity(ids[2]!);
  await upsertGear({ ...shoes, updatedAt: 1 });
  await inUse.clock.advance(1000);
  // The backup has these shoes as gear in use. The deletion here must hold, which leaves only the
  // bike in the list.
  await softDeleteGear(shoes.id);
  await addManualWeight('2026-05-02', 65);
  await inUse.preferences.setItem('corvell:themeMode', 'light');
  await inUse.preferences.setItem(
    'polarsleep/history',
    JSON.stringify([night(2, 5), night(3, 5), night(4, 5, 1)]),
  );

  // No activity counts as new: two ids are here already, one was deleted here, and the fourth is
  // the outing that this phone knows as `icu:7`.
  expect(await restoredFrom(inUse, backup)).toMatchObject({ activities: 0, stayDeleted: 1 });
  const sports = (await getAllActivities()).map(({ id, activity_type }) => [id, activity_type]);
  // The entry from the training log started at the same moment as the fourth recording. The list
  // shows them as one, under the id of the recording with the track.
  expect(Object.fromEntries(sports)).toEqual({
    [ids[0]!]: 'Sailing',
    [ids[1]!]: 'Running',
    [ids[3]!]: 'Running',
  });
  const { gpx_path } = (await getActivity(ids[1]!))!;
  expect(await inUse.files.readText(gpx_path)).toBe(tracks[1]);
  expect(await inUse.files.exists(`/Documents/activities/${ids[2]}.gpx`)).toBe(false);
  expect((await getAllGear()).map(({ name }) => name)).toEqual(['Bike']);
  expect(await getActivityGears(ids[0]!)).toEqual([bike.id]);
  // 70 comes from the backup because this phone had no weight for that day. On 2 May both have
  // one, and the 65 entered here stays instead of the backup's 71.
  expect((await loadWeightSeries()).map(({ weightKg }) => weightKg)).toEqual([70, 65]);
  expect(await inUse.preferences.getItem('corvell:themeMode')).toBe('light');
  // Night 2 is equally long on both phones, so the one with 5 beats used beats the one with 2.
  // Night 4 has 5 here but a single window, and loses to the backup's 8 windows.
  expect(await getHistory()).toEqual([night(1, 1), night(2, 5), night(3, 5), night(4, 2)]);
});

// Restores in both directions between a phone with the whole ride and one with its first half.
// Both must end with one entry that has the whole track and the newer activity type.
test('where one phone has only part of a recording, a restore leaves the whole one, with its figures', async () => {
  const ride = toPlainGpx(generateActivity('ride', 1, { startMs: Date.UTC(2026, 4, 1, 8), minutes: 40 }));
  const phoneWith = async (gpx: string) => {
    const phone = installTestPhone();
    await phone.files.writeText('/Caches/ride.gpx', gpx);
    await importFitFromPath('/Caches/ride.gpx');
    return phone;
  };
  // Reads the phone in use and also checks that it lists a single activity, so a ride that was
  // doubled fails here.
  const figures = async () => {
    const [row, ...others] = await getAllActivities();
    expect(others).toEqual([]);
    return [row!.activity_type, row!.duration_s, row!.distance_m, await readGpxFile(row!.gpx_path)];
  };
  const whole = await phoneWith(ride);
  // The type comes from the later edit on the phone with the cut track, the other figures from the
  // whole ride. `slice(1)` drops the original type.
  const expected = ['Gravel', ...(await figures()).slice(1)];
  const backupOfWhole = await savedAppData(whole);
  // Half of the text ends in the middle of the GPX, without its closing tags. The import still has
  // to make an activity of it.
  const cut = await phoneWith(ride.slice(0, ride.length / 2));
  // Stamped one second after the clock of this phone, so that this edit is the newer one. Its type
  // must win although its track loses.
  await updateImportedActivity((await getAllActivities())[0]!.id, {
    activity_type: 'Gravel',
    updated_at: cut.clock.now() + 1000,
  });
  const backupOfCut = await savedAppData(cut);

  await restoredFrom(whole, backupOfCut);
  expect(await figures()).toEqual(expected);
  await restoredFrom(cut, backupOfWhole);
  expect(await figures()).toEqual(expected);
});

// Runs each kind of backup against a phone with the whole FIT file and one with the whole GPX
// track, which makes four combinations.
test.each([
  ['half of its FIT file and another file', ['half', 'gpx']],
  ['only half of its FIT file', ['half']],
])('a whole recording stays unchanged in the list when the backup holds %s', async (_, kept) => {
  const ride = generateActivity('ride', 1, { startMs: Date.UTC(2026, 4, 1, 8), minutes: 40 });
  const [fit, gpx] = [toFit(ride), new TextEncoder().encode(toPlainGpx(ride))];
  // `half` is the first half of the FIT bytes, as a copy that broke off would leave it.
  const recordings: Record<string, Uint8Array> = { fit, gpx, half: fit.slice(0, fit.length / 2) };
  const phoneWith = async (names: readonly string[]) => {
    const phone = installTestPhone();
    for (const name of names) {
      await phone.files.writeBytes('/Caches/ride', recordings[name]!);
      await importFitFromPath('/Caches/ride');
    }
    return phone;
  };
  // Takes the list and the stored files with their sizes, so that a whole file replaced by a
  // shorter one is noticed even if the list looks the same.
  const library = async ({ files }: TestPhone) => [
    (await getAllActivities()).map(({ id, duration_s }) => [id, duration_s]),
    [...(await files.sizesBelow('/Documents/activities'))],
  ];
  const backup = await savedAppData(await phoneWith(kept));
  for (const whole of ['fit', 'gpx']) {
    const here = await phoneWith([whole]);
    const before = await library(here);
    await restoredFrom(here, backup);
    const [shown, kept] = await library(here);
    // The list must be identical, but the folder may gain files from the backup. `arrayContaining`
    // therefore asks only that each earlier file is still there with its size.
    expect([shown, kept], `here: ${whole}`).toEqual([before[0], expect.arrayContaining(before[1]!)]);
  }
});

test('a restored FIT file takes the place of another device’s GPX track in the list', async () => {
  const ride = generateActivity('ride', 1, { startMs: Date.UTC(2026, 4, 1, 8), minutes: 40 });
  // Imitates a second device: it starts 30 samples later, and its track lies 0.0002° further
  // north, about 22 m. The two recordings have to be matched without being equal.
  const samples = ride.samples
    .slice(30)
    .map((sample) => ({ ...sample, latitude: sample.latitude! + 0.0002 }));
  const phoneWith = async (file: Uint8Array) => {
    const phone = installTestPhone();
    await phone.files.writeBytes('/Caches/ride', file);
    await importFitFromPath('/Caches/ride');
    return phone;
  };
  const backup = await savedAppData(await phoneWith(toFit(ride)));
  await restoredFrom(await phoneWith(new TextEncoder().encode(toPlainGpx({ ...ride, samples }))), backup);
  const rows = await getAllActivities();
  expect(rows).toHaveLength(1);
  // One row alone could still be the old GPX track. A FIT path that belongs to the row's track
  // proves that the restored file is the one shown.
  expect(await fitPathForGpx(rows[0]!.gpx_path)).not.toBeNull();
});

test('a track gets back the times that were lost with the database', async () => {
  const track =
    '<gpx><trk><trkseg><trkpt lat="48" lon="-4"/><trkpt lat="48.1" lon="-4"/></trkseg></trk></gpx>';
  const phone = installTestPhone();
  const gpx_path = (await writeGpxFile('icu:7', track))!;
  const logged = activityRow('icu:7', { gpx_path, date: '2026-05-04T08:00:00', duration_s: 1800 });
  await markActivitySynced(logged);
  const backup = await savedAppData(phone);
  const { files } = phone;
  // Keeps the old phone's files but takes a new, empty database. `Object.assign` changes the
  // installed phone itself, so it remains the one in use.
  const next = Object.assign(installTestPhone(), { files });
  await adoptOrphanGpx();
  // The track has points but no times, so the entry made from it has an empty date. The restore
  // has to fill in such an entry and not treat it as a complete one.
  expect(await getActivity('icu:7')).toMatchObject({ date: '' });
  await restoredFrom(next, backup);
  expect(await getActivity('icu:7')).toMatchObject({ date: logged.date, duration_s: 1800 });
});

// Puts two kinds of wrong entry into a backup marked with an older database version, and expects
// the correction to run on them after they have arrived on a new phone.
test('what an earlier version got wrong is corrected after a restore, too', async () => {
  const startMs = Date.UTC(2026, 4, 1, 8);
  const old = installTestPhone();
  const inGym = { activity_type: 'Weight training', distance_m: 0, gpx_path: '', beside: '' };
  const gym = activityRow('20260501T080000', inGym);
  // The run is stored as a recording beside the gym session, which hides it from the list. After
  // the correction it has to appear as an activity of its own.
  const hidden = { duration_s: 1200, distance_m: 4000, gpx_path: '', beside: gym.id };
  const run = activityRow('20260501T081000', hidden);
  await markActivitySynced(gym, run);
  const ride = generateActivity('ride', 1, { startMs: startMs + DAY_MS, minutes: 60 });
  const gpx_path = (await writeGpxFile('20260502T080000', toPlainGpx(ride)))!;
  await markActivitySynced(
    activityRow('20260502T080000', {
      gpx_path,
      activity_type: 'Cycling',
      duration_s: 7440,
      distance_m: 60_000,
    }),
  );
  await query('PRAGMA user_version = 3');
  const backup = await savedAppData(old);

  const next = installTestPhone();
  // Runs once while the library is still empty. The later call must nevertheless correct the
  // restored rows, so having run before must not settle the matter for good.
  await correctEarlier();
  await restoredFrom(next, backup);
  await correctEarlier();
  const shown = (await getAllActivities()).map(({ id, duration_s }) => [id, Math.round(duration_s / 60)]);
  expect(shown).toEqual([
    ['20260502T080000', 64],
    [run.id, 20],
    [gym.id, 60],
  ]);
});

test('an outing with long pauses isn’t duplicated when another device recorded it here', async () => {
  // 7200 s are two hours, within an outing that by its id starts around 08:00 and ends at 14:00.
  // The two devices differ by a minute at the start and by 2 km.
  const times = { duration_s: 7200, end_ms: Date.parse('2026-05-01T14:00:00Z') };
  const old = installTestPhone();
  await markActivitySynced(activityRow('20260501T080000', { ...times, distance_m: 50_000 }));
  const backup = await savedAppData(old);
  const here = installTestPhone();
  await markActivitySynced(activityRow('20260501T080100', { ...times, distance_m: 52_000 }));
  expect(await restoredFrom(here, backup)).toMatchObject({ activities: 0 });
});

test('where both phones have an entry, the later one wins', async () => {
  // The scenarios are crossed on purpose: the later phone has the newer "Brevet" but the older
  // "Tour". Taking all scenarios from one phone would lose one of the two.
  const kept = (isLater: boolean) => ({
    'race:scenarios': {
      scenarios: [
        { name: 'Brevet', saved_at: `2026-05-0${isLater ? 2 : 1}T08:00:00` },
        { name: 'Tour', saved_at: `2026-05-0${isLater ? 1 : 2}T08:00:00` },
      ],
    },
    'health.watchSteps': [{ date: '2026-05-01', steps: isLater ? 12_000 : 3000 }],
    'health.watchStepsByWatch': { A1: { '2026-05-01': isLater ? 12_000 : 3000 } },
    'glimra.store': { entries: [], fasts: [{ uid: 'f', start: 1, end: isLater ? 9 : null }], deleted: [] },
  });
  const keep = async (phone: TestPhone, isLater: boolean) => {
    for (const [key, value] of Object.entries(kept(isLater)))
      await phone.preferences.setItem(key, JSON.stringify(value));
  };
  // Restores once into the phone with the earlier entries and once into the one with the later, so
  // neither "the backup wins" nor "this phone wins" can pass.
  for (const isLaterHere of [false, true]) {
    const other = installTestPhone();
    await keep(other, !isLaterHere);
    const backup = await savedAppData(other);
    const here = installTestPhone();
    await keep(here, isLaterHere);
    await restoredFrom(here, backup);
    // Leaves the scenarios out, because their result is a mix of both phones: each must carry 2
    // May, which `kept(true)` has only for "Brevet".
    const { 'race:scenarios': _, ...others } = kept(true);
    for (const [key, value] of Object.entries(others))
      expect(JSON.parse((await here.preferences.getItem(key))!)).toEqual(value);
    const { scenarios } = JSON.parse((await here.preferences.getItem('race:scenarios'))!);
    expect(scenarios.map(({ saved_at }: { saved_at: string }) => saved_at.slice(0, 10))).toEqual([
      '2026-05-02',
      '2026-05-02',
    ]);
  }
});

test('a deletion on the old phone deletes nothing here or on phones that share a server', async () => {
  const old = installTestPhone();
  await markActivitySynced(activityRow('20260501T080000'));
  await deleteActivity('20260501T080000');
  const backup = await savedAppData(old);
  const here = installTestPhone();
  await markActivitySynced(activityRow('20260501T080000'));
  await restoredFrom(here, backup);
  expect(await getAllActivities()).toHaveLength(1);
  // Without a tombstone here, the old phone's deletion isn't passed on through a sync either.
  expect(await getTalvorTombstones()).toEqual([]);
});

// Both phones know the bike by the remote id `b7` but store it under different ids. The ledger
// entry for `bike_1` has to move to `b7`, or its 5000 m would belong to gear that isn't here.
test('gear that both phones have from one account isn’t duplicated and keeps its activities', async () => {
  const old = installTestPhone();
  await upsertGear({ ...newGear('Bike', 'bike'), id: 'bike_1', remoteId: 'b7' });
  await recordActivityGear('20260501T080000', 'bike_1', 5000, 1);
  const backup = await savedAppData(old);
  const here = installTestPhone();
  await upsertGear({ ...newGear('Bike', 'bike'), id: 'b7', remoteId: 'b7' });
  await restoredFrom(here, backup);
  expect((await getAllGear()).map(({ id }) => id)).toEqual(['b7']);
  expect(await getGearLedger()).toMatchObject([{ gearId: 'b7', distanceM: 5000 }]);
});

// Only one side has a remote id in each case, so the bikes can be matched only by what else they
// share. The rollers have the same type but another name, and must stay separate.
test.each([
  ['after the backup', null, 'b7'],
  ['only on the other phone', 'b7', null],
])('gear that the training log learned of %s isn’t duplicated', async (_, remoteThere, remoteHere) => {
  const old = installTestPhone();
  const [bike, rollers] = [newGear('Bike', 'Bike'), newGear('Rollers', 'Bike')];
  await upsertGear({ ...bike, remoteId: remoteThere });
  await upsertGear(rollers);
  await recordActivityGear('20260501T080000', bike.id, 5000, 1);
  const backup = await savedAppData(old);
  const here = installTestPhone();
  await upsertGear({ ...newGear('Bike', 'Bike'), id: 'here', remoteId: remoteHere });
  await restoredFrom(here, backup);
  expect((await getAllGear()).map(({ id }) => id).sort()).toEqual(['here', rollers.id].sort());
  expect(await getGearLedger()).toMatchObject([{ gearId: 'here', distanceM: 5000 }]);
});

test('the next try completes an interrupted restore', async () => {
  const old = installTestPhone();
  // Gives the days from 1 to 30 May. Each track's text is its own id, so the last check notices a
  // file that ended up with the wrong recording.
  const ids = Array.from({ length: 30 }, (_, at) => `202605${String(at + 1).padStart(2, '0')}T080000`);
  for (const id of ids) await writeGpxFile(id, id);
  // Two devices recorded the last outing.
  ids.push('garmin_1');
  await writeGpxFile('garmin_1', 'garmin_1');
  await markActivitySynced(
    ...ids.map((id) => activityRow(id, id === 'garmin_1' ? { date: '2026-05-30T08:00:00.000Z' } : {})),
  );
  // `done` counts from 0, so ten steps pass and the eleventh cancels. No saved file may be left
  // over from the attempt.
  await expect(backupAppDataToFile((done) => done < 10)).rejects.toMatchObject({ code: 'CANCELLED' });
  expect(old.fileDialogs.savedAs).toEqual([]);
  const backup = await savedAppData(old);

  const next = installTestPhone();
  const bundle = await openBundle(new Blob([backup as Uint8Array<ArrayBuffer>]));
  await expect(applyAppDataBundle(bundle, (done) => done < 10)).rejects.toMatchObject({ code: 'CANCELLED' });
  // After the cancelled attempt, a second one fails with a write error on the same phone. The
  // third has to cope with the remains of both.
  next.files.fail = (operation) => operation === 'writeBytes';
  await expect(restoredFrom(next, backup)).rejects.toThrow();
  next.files.fail = false;
  await restoredFrom(next, backup);
  // Expects 31 recordings: the 30 days and the second device's. `getAllActivities` would not do
  // here, since it leaves out a recording that stands beside another.
  expect(await getAllRecordings()).toHaveLength(ids.length);
  for (const { id, gpx_path } of await getAllRecordings())
    expect(await next.files.readText(gpx_path)).toBe(id);
});

test('a backup counts the activities that the list shows', async () => {
  const phone = installTestPhone();
  const watch = activityRow('20260501T080000', { beside: '' });
  // The second recording stands beside the first, so two rows are stored but one activity is
  // shown. The bundle's count follows the list.
  await markActivitySynced(watch, activityRow('20260501T080100', { beside: watch.id }));
  const backup = await savedAppData(phone);
  expect(await openBundle(new Blob([backup as Uint8Array<ArrayBuffer>]))).toMatchObject({ activities: 1 });
});

// Breaks a restore off after one operation, then after two, and so on until one gets through. Each
// time the same phone restores again and must match a phone that was never interrupted.
test('wherever a restore is interrupted, the next one ends as if nothing had happened', async () => {
  const old = installTestPhone();
  const bike = newGear('Bike', 'bike');
  await upsertGear(bike);
  await writeGpxFile('20260501T080000', 'track');
  await markActivitySynced(activityRow('20260501T080000'));
  await recordActivityGear('20260501T080000', bike.id, 5000, 1);
  await addManualWeight('2026-05-01', 70);
  const backup = await savedAppData(old);
  const content = async ({ files }: TestPhone) => ({
    activities: await getAllActivities(),
    gear: [await getAllGear(), await getGearLedger()],
    weights: await loadWeightSeries(),
    track: await files.readText('/Documents/activities/20260501T080000.gpx'),
  });
  const whole = installTestPhone();
  await restoredFrom(whole, backup);
  const expected = await content(whole);

  let isBrokenOff = true;
  for (let last = 1; isBrokenOff; last++) {
    const next = installTestPhone();
    // Uses the library once before failures are switched on, so that its first opening isn't among
    // the operations counted.
    await getAllActivities();
    const services = [next.files, next.preferences, next.openDatabase];
    let steps = 0;
    // The three services share one counter. With `last` at 3, the first three calls succeed and
    // each later one fails, as if the app had been closed there.
    for (const service of services) service.fail = () => ++steps > last;
    isBrokenOff = await restoredFrom(next, backup).then(
      () => false,
      () => true,
    );
    for (const service of services) service.fail = false;
    await restoredFrom(next, backup);
    expect(await content(next)).toEqual(expected);
  }
});

test('an activity that arrives while a backup is written is saved with its track or not at all', async () => {
  const old = installTestPhone();
  await writeGpxFile('20260501T080000', '<gpx/>');
  await markActivitySynced(activityRow('20260501T080000'));
  const { list } = old.files;
  // Lets a new activity arrive just after a folder was listed. The backup has read its tables
  // before it lists files, so it can hold the new track without a row, but not the row without its
  // track.
  old.files.list = async (path) => {
    const found = await list(path);
    await writeGpxFile('20260502T080000', '<gpx/>');
    await markActivitySynced(activityRow('20260502T080000'));
    return found;
  };
  const next = installTestPhone();
  await restoredFrom(next, await savedAppData(old));
  for (const { gpx_path } of await getAllActivities()) expect(await next.files.exists(gpx_path)).toBe(true);
});

test('a bundle is named after its time', () => {
  installTestPhone();
  // Months count from 0, so 10 is November. The date is built in local time, which makes the name
  // the same in any time zone.
  expect(timestampName(new Date(2025, 10, 9, 18, 7).getTime())).toBe('dravik-data-20251109-1807.talvordata');
});
