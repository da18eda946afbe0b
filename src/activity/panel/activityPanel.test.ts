/*
 * Runs the panel against a test phone, with generated activities written as FIT files, so that
 * loading, zones, comparison and map are exercised together. The open function prepares the file
 * and the library entry, creates the panel and waits for it, while its map callbacks only record
 * what they receive. Time passes only where a test advances the phone's clock, and results that
 * arrive after loading are polled.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { markActivitySynced } from '../../library/store/activityStore.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { intervalsApi, saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { generateActivity, type SportKind } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { type ActivityPanelStore, createActivityPanel } from './activityPanel.ts';
import { colouredSegments, type MapBounds, type Position, type Positions } from './mapHooks.ts';

let phone: TestPhone;
/**
 * Not reset between tests, so an id such as "ride0" is used only once.
 */
let activities = 0;
beforeEach(() => {
  phone = installTestPhone();
});

interface OnMap {
  cursor: { lat: number; lon: number } | null;
  /**
   * Null until the panel first reports a stretch; an empty array is a reported stretch without
   * points.
   */
  stretch: Position[] | null;
}

async function open(
  sport: SportKind,
  { minutes = 30, date = '2026-05-01T10:00:00.000Z' } = {},
): Promise<{ panel: ActivityPanelStore; map: OnMap; id: string }> {
  const made = generateActivity(sport, 1, { minutes });
  const id = `${sport}${activities++}`;
  // The file must exist before the panel does, because createActivityPanel starts loading at once.
  await phone.files.writeBytes(`${phone.files.documents}/activities/${id}.fit`, toFit(made));
  const row = {
    id,
    date,
    gpx_path: '',
    synced_at: 1,
    activity_type: made.codes.name,
    distance_m: made.samples.at(-1)!.distanceM,
    duration_s: minutes * 60,
    d_plus: 0,
  };
  await markActivitySynced(row);
  const map: OnMap = { cursor: null, stretch: null };
  const panel = createActivityPanel(row, () => null, {
    onHover: (position) => {
      map.cursor = position;
    },
    onStretch: (coords) => {
      map.stretch = coords;
    },
  });
  // Only the streams are certain to be settled now. The comparison and the target can come later,
  // so tests that need them wait again.
  await expect.poll(() => panel.get().loading).toBe(false);
  return { panel, map, id };
}

/**
 * The smallest box that holds all the given positions.
 */
const around = (coords: readonly Position[]): MapBounds => ({
  minLat: Math.min(...coords.map(([lat]) => lat)),
  maxLat: Math.max(...coords.map(([lat]) => lat)),
  minLon: Math.min(...coords.map(([, lon]) => lon)),
  maxLon: Math.max(...coords.map(([, lon]) => lon)),
});

describe('chart and map', () => {
  test('follow each other, without going round in circles', async () => {
    const { panel, map } = await open('ride');
    const { lat, lon, t } = panel.get().streams!.streams;
    panel.chartHovered(5);
    expect(map.cursor).toEqual({ lat: lat![5], lon: lon![5] });

    // The second zoom cancels the wait of the first, so the map hears nothing until the fingers
    // have rested for 120 ms. It then gets points 100 to 300, both included, which makes 201.
    panel.chartZoomed([90, 320]);
    panel.chartZoomed([100, 300]);
    expect(map.stretch).toBeNull();
    await phone.clock.advance(120);
    expect(map.stretch).toHaveLength(201);
    const everything = around(lat!.map((value, i): Position => [value!, lon![i]!]));
    // The map reports its view right after the chart has moved it, and that echo must not change
    // the zoom. It counts again once 600 ms have passed; with the whole track in view, the zoom
    // becomes null.
    panel.followMap(everything);
    expect(panel.stretch.get().zoom).toEqual([100, 300]);
    await phone.clock.advance(600);
    panel.followMap(everything);
    expect(panel.stretch.get().zoom).toBeNull();

    const part = lat!.slice(800, 900).map((value, i): Position => [value!, lon![800 + i]!]);
    panel.followMap(around(part));
    const followed = panel.stretch.get().zoom!;
    // The window may be wider than points 800 to 899, but it must contain them.
    expect(followed[0] <= 800 && followed[1] >= 899).toBe(true);
    // The user has moved the map, so the panel clears the stretch instead of moving the map again.
    expect(map.stretch).toEqual([]);
    // No part of the track lies in this box, so the zoom stays the very same array.
    panel.followMap({ minLat: 0, maxLat: 1, minLon: 0, maxLon: 1 });
    expect(panel.stretch.get().zoom).toBe(followed);

    panel.showAll();
    // Twenty halvings would leave less than one point, but the window stops at 8. Zooming out ends
    // in null, which stands for everything; the length check proves that the track is longer than
    // that smallest window.
    for (let i = 0; i < 20; i++) panel.zoomBy(0.5);
    expect(panel.stretch.get().zoom![1] - panel.stretch.get().zoom![0]).toBe(8);
    for (let i = 0; i < 20; i++) panel.zoomBy(2);
    expect([panel.stretch.get().zoom, t.length > 8]).toEqual([null, true]);
  });

  test('a lap is shown from its first to its last second, and a second tap shows everything', async () => {
    const { panel } = await open('indoorRide', { minutes: 40 });
    const { laps, streams } = panel.get().streams!;
    const lap = laps[1]!;
    panel.showLap(lap);
    const [first, last] = panel.stretch.get().zoom!;
    expect(Math.abs(streams.t[first]! - lap.start_s!)).toBeLessThan(3);
    // The end of a lap is its start plus its elapsed time. Samples need not fall exactly on it,
    // hence the tolerance.
    expect(Math.abs(streams.t[last]! - lap.start_s! - lap.elapsed_s!)).toBeLessThan(3);
    panel.showLap(lap);
    expect(panel.stretch.get().zoom).toBeNull();
  });
});

test('choosing a colour makes its line the main one, and hiding a line ends that', async () => {
  const { panel } = await open('run');
  expect(panel.get()).toMatchObject({ colourMode: 'pace', channelsOn: { pace: true, hr: true, cad: false } });
  panel.toggleChannel('cad');
  expect(panel.get().focus).toBe('cad');
  // Hiding a line that is not the main one leaves the focus on "cad". Choosing the pace colours
  // then brings the pace line back and focuses it.
  panel.toggleChannel('pace');
  panel.chooseColourMode('pace');
  expect(panel.get()).toMatchObject({ focus: 'pace', channelsOn: { pace: true, cad: true } });
  panel.toggleChannel('pace');
  expect(panel.get().focus).toBe('');
});

test('an indoor ride gets its target from the workout planned for that day', async () => {
  await saveIntervalsIcuCredentials('i7', 'key');
  phone.http.answer(`${intervalsApi()}/athlete/i7/sport-settings`, { json: [{ types: ['Ride'], ftp: 200 }] });
  // 50% of the FTP of 200 gives the 100 expected below as both limits.
  const workout_doc = { steps: [{ duration: 60, power: { value: 50 } }] };
  // The address contains the local date, so a request for the UTC day would get no answer here.
  // The gym workout comes first to show that the ride is preferred, and the ride has no name, so
  // the panel supplies one.
  phone.http.answer(`${intervalsApi()}/athlete/i7/events?oldest=2026-05-01`, {
    json: [
      { name: 'Gym', type: 'WeightTraining', workout_doc },
      { type: 'Ride', workout_doc },
    ],
  });
  // There it is morning, while in UTC it is still the day before.
  vi.stubEnv('TZ', 'Australia/Sydney');
  // 21:00 UTC on 30 April is 07:00 on 1 May in Sydney.
  const { panel } = await open('indoorRide', { date: '2026-04-30T21:00:00.000Z' });
  await expect
    .poll(() => panel.get().target)
    .toEqual({ name: 'Planned workout', blocks: [{ t0: 0, t1: 60, lo: 100, hi: 100 }] });
});

test('a swim is compared with all earlier ones, or with none', async () => {
  const swimOn = async (date: string) => {
    const { panel } = await open('poolSwim', { date });
    await expect.poll(() => panel.get().comparison?.text).toBeDefined();
    return panel.get().comparison!.text;
  };
  await swimOn('2026-04-01');
  // Without the remembered distances, the earlier swim has to be read again to be compared.
  await phone.preferences.removeItem('activity:longestSwims');
  expect(await swimOn('2026-05-01')).toMatch(/^Longest .* Your best so far is \d+ m\.$/);
  // This swim is in the library but has no file, so its longest stretch is unknown. The next text
  // therefore makes no claim about a best.
  await markActivitySynced({
    ...{ id: 'log', date: '2026-05-02', gpx_path: '', synced_at: 1, activity_type: 'Pool swimming' },
    ...{ distance_m: 9000, duration_s: 9000, d_plus: 0 },
  });
  expect(await swimOn('2026-06-01')).toMatch(/^Longest non-stop swim: \d+ m\.$/);
});

test('without the file, the panel shows the reason and the summary', async () => {
  const activity = {
    id: 'icu:1',
    gpx_path: '',
    date: '',
    activity_type: 'Running',
    distance_m: 1,
    duration_s: 1,
    d_plus: 0,
  };
  // The panel also works without a map. Loading ends after a failure too, with the reason in
  // error.
  const panel = createActivityPanel(activity, () => null, null);
  await expect.poll(() => panel.get().loading).toBe(false);
  expect(panel.get().error).toBe('Connect intervals.icu in Settings to see this activity’s charts.');
});

test('coloured sections join, except at missing positions and after a drive during a pause', () => {
  const at = (n: number): Position => [n, n];
  const positions: Positions = [at(0), at(1), at(2), null, at(4), at(5), at(6)];
  // A section takes the colour of its later point, so the one from 1 to 2 has colour 1. The
  // missing position 3 leaves point 4 alone at first, and the break at 6 starts a new section
  // although the colour stays the same.
  expect(colouredSegments(positions, [0, 0, 1, 1, 1, null, null], String, new Set([6]))).toEqual([
    { color: '0', coords: [at(0), at(1)] },
    { color: '1', coords: [at(1), at(2)] },
    { color: '1', coords: [at(4)] },
    { color: 'null', coords: [at(4), at(5)] },
    { color: 'null', coords: [at(6)] },
  ]);
});
