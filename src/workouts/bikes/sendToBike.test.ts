/*
 * Plays a rider's plans through the calendar and its transfers to a virtual Bryton and Magene,
 * then compares the names on the devices and the status text with what is expected. A test
 * replaces the whole plan, sends it and reads the device, often several times in a row, because
 * what was sent earlier decides what gets removed or reported later. Phone, calendar and transfers
 * are made anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { listWorkouts, sendSchemaWorkout } from '../../devices/bike/bryton/workouts.ts';
import { type PhoneWithBikes, phoneWithBikes } from '../../virtual/test/phoneWithBikes.ts';
import { createTransfers } from '../calendar/transfers.ts';
import { createWorkoutCalendar } from '../calendar/workoutCalendar.ts';
import type { WorkoutPlanEntry } from '../plan/planStore.ts';
import { defaultStep, toWorkout } from '../steps/stepRows.ts';

let setting: PhoneWithBikes;
let calendar: ReturnType<typeof createWorkoutCalendar>;
let transfers: ReturnType<typeof createTransfers>;

beforeEach(() => {
  // Months count from 0, so this is noon on 15 June 2026. Entries from the 16th on therefore count
  // as planned from today on.
  setting = phoneWithBikes({ now: Date.UTC(2026, 5, 15, 12) });
  calendar = createWorkoutCalendar({ watch: false, bryton: true, magene: setting.magene.address });
  transfers = createTransfers(calendar);
});

/**
 * Isn't reset between tests, so no two entries share a uid. Sent workouts are matched with the
 * plan by uid, and a repeated one would make two workouts look like one.
 */
let lastUid = 0;
/**
 * `day` goes into the date unpadded, so it needs two digits. The defaults give a time-based step
 * without a target, which both devices accept.
 */
const entry = (day: number, name: string, target = 'none', durationKind = 'time_min'): WorkoutPlanEntry => {
  const step = {
    ...defaultStep('interval', day),
    durationKind,
    targetKind: target,
    targetMin: 100,
    targetMax: 150,
  };
  return {
    date: `2026-06-${day}`,
    workoutName: name,
    uid: `u${lastUid++}`,
    workout: toWorkout(name, [step]),
  };
};
/**
 * Ignores the earlier plan, so every call replaces it, and `plan()` empties it.
 */
const plan = (...entries: WorkoutPlanEntry[]) => calendar.editPlan(() => entries);
/**
 * Leaves out anything on the device that isn't a workout, and cuts the title before ", TSS" so
 * that only the name is compared.
 */
const shown = (device: 'bryton' | 'magene') =>
  setting[device]
    .contents()
    .flatMap((one) => (one.kind === 'workout' ? one.title.replace(/, TSS.*/, '') : []));
const toBryton = async () => {
  await setting.during(transfers.sendAll('bryton'));
  return transfers.get().bryton.status;
};
const toMagene = async () => {
  await setting.during(transfers.sendAll('magene'));
  return transfers.get().magene.status;
};

// The columns are the names in the plan, then those expected on the Bryton and on the C406. Names
// that get a date clash on the Bryton, even "Go!" and "Go?". "Easy" has no twin and stays as it
// is. The C406 gets no dates, so only a name that is still taken gets a number, as in "Tempo 2".
test.each([
  [
    'the same name every week',
    ['Tempo', 'Tempo', 'Easy'],
    ['16/06 Tempo', '17/06 Tempo', 'Easy'],
    ['Tempo', 'Tempo 2', 'Easy'],
  ],
  [
    'the same first letters',
    ['Endurance with friends, flat', 'Endurance with friends, hilly'],
    ['16/06 Endurance', '17/06 Endurance'],
    ['Endurance with friends, flat', 'Endurance with friends, hilly'],
  ],
  ['no Latin letters', ['有氧', '间歇'], ['16/06 ??', '17/06 ??'], ['有氧', '间歇']],
  ['names that differ only in punctuation', ['Go!', 'Go?'], ['16/06 Go!', '17/06 Go?'], ['Go!', 'Go?']],
])('workouts with %s all arrive', async (_, names, onBryton, onMagene) => {
  // Puts the workouts on consecutive days from the 16th, which gives the dates 16/06, 17/06 and so
  // on.
  plan(...names.map((name, i) => entry(16 + i, name)));
  const count = `${names.length} workouts sent to`;
  expect([await toBryton(), await toMagene()]).toEqual([`${count} Bryton.`, `${count} Magene C406.`]);
  expect(shown('bryton')).toEqual(onBryton);
  expect(shown('magene')).toEqual(onMagene);
  expect(await listWorkouts()).toHaveLength(names.length);
});

// The date can't tell these two apart, so the second one also gets " 2". Its name loses two
// letters for that: "16/06 Endurance" and "16/06 Enduran 2" both have 15 characters.
test('two with the same name and date are numbered', async () => {
  plan(entry(16, 'Endurance'), entry(16, 'Endurance'));
  await toBryton();
  expect(shown('bryton')).toEqual(['16/06 Endurance', '16/06 Enduran 2']);
});

// "Theirs" is sent without the calendar, so there is no record of it and no later transfer may
// touch it.
test('a workout removed from the plan is removed from the Bryton, but not one that the rider put there', async () => {
  const [moved, removed] = [entry(16, 'Tempo'), entry(17, 'Hills')];
  await sendSchemaWorkout({ ...removed.workout!, name: 'Theirs' });
  plan(moved, removed, entry(18, 'Tempo'));
  await toBryton();
  expect(shown('bryton')).toEqual(['Theirs', '16/06 Tempo', 'Hills', '18/06 Tempo']);

  // Another "Hills" takes the place of the recorded one, again without the calendar. It has to
  // survive although the plan drops "Hills": `takeOff` returns false for the recorded file, so the
  // message doesn't mention it and the record is forgotten. "Tempo" loses its date because its
  // twin has left the plan.
  await setting.phone.clock.advance(2000);
  await sendSchemaWorkout(removed.workout!);
  plan({ ...moved, date: '2026-06-19' });
  expect(await toBryton()).toBe('1 workout sent to Bryton. 2 workouts removed: 16/06 Tempo, 18/06 Tempo.');
  expect(shown('bryton').sort()).toEqual(['Hills', 'Tempo', 'Theirs']);
  plan();
  expect(await toBryton()).toBe(
    'No workout is planned for the Bryton from today on. 1 workout removed: Tempo.',
  );
  expect(await toBryton()).toBe('No workout is planned for the Bryton from today on.');
});

// The failed removal keeps its record, so the next transfer finds "Tempo" outdated again and
// retries.
test('a workout that couldn’t be removed because the cable was pulled is removed next time', async () => {
  plan(entry(16, 'Tempo'));
  await toBryton();
  plan(entry(17, 'Hills'));
  setting.bryton.control.failNext('listDir', 'The cable was pulled out');
  expect(await toBryton()).toContain('to be deleted on the device: Tempo.');
  await toBryton();
  expect(shown('bryton')).toEqual(['Hills']);
});

// The C406 has no `takeOff`, so "Hills" of the 16th is reported while today is the 15th. On the
// 18th its day has passed, and its record is dropped without a note.
test('workouts that the C406 keeps from an earlier plan are reported until their day has passed', async () => {
  const stays = entry(20, 'Tempo');
  plan(stays, entry(16, 'Hills'));
  await toMagene();
  plan(stays);
  expect(await toMagene()).toMatch(
    /^1 workout sent to Magene C406\. Left over from an earlier program, .*: Hills\./,
  );
  setting.phone.clock.set(Date.UTC(2026, 5, 18, 12));
  expect(await toMagene()).toBe('1 workout sent to Magene C406.');
});

// The C406 refuses distance steps, so a run that slipped into the transfer would show up as a
// failure. Choosing the Suunto for an entry doesn't exempt it from the check of its sport.
test('runs and swims are left out unless they are sent individually', async () => {
  const byDistance = () => entry(17, 'Intervals', 'none', 'distance_m');
  plan(
    { ...entry(16, 'Ride'), sport: 'GravelRide' },
    { ...byDistance(), sport: 'Run' },
    { ...byDistance(), device: 'suunto', sport: 'TrailRun' },
    { ...entry(18, 'Legs'), sport: 'WeightTraining' },
  );
  expect(await toMagene()).toBe('1 workout sent to Magene C406.');
  expect(await toBryton()).toBe('1 workout sent to Bryton.');
  const [, run] = calendar.get().plan;
  await setting.during(transfers.sendOne('bryton', run!));
  expect(shown('bryton')).toEqual(['Ride', 'Intervals']);
  plan(run!);
  expect(await toMagene()).toMatch(/^No workout is planned for the Magene/);
});

// On the C406, the heart-rate workout arrives without its target and counts as sent, while the
// distance step makes its workout fail. On the Bryton, only the first write fails, and the other
// two workouts must still arrive.
test('the message says when a workout, or some of its targets, didn’t arrive', async () => {
  plan(
    entry(16, 'By heart', 'hr'),
    entry(17, 'By power', 'power'),
    entry(18, 'By metres', 'none', 'distance_m'),
  );
  expect(await toMagene()).toBe(
    '2 workouts sent to Magene C406. Some targets are missing, because the device takes only power and cadence: By heart. ' +
      'Failed: By metres (the C406 takes time-based steps only; this workout has a distance step)',
  );
  const [byHeart] = calendar.get().plan;
  await setting.during(transfers.sendOne('magene', byHeart!));
  expect(transfers.get().magene.status).toMatch(/^Sent “By heart” to Magene C406 ✓ Some targets are missing/);
  setting.bryton.control.failNext('writeFile', 'The device is full');
  expect(await toBryton()).toBe('2 workouts sent to Bryton. Failed: By heart (The device is full)');
});
