import { afterAll, beforeEach, expect, test } from 'vitest';
import { startServices } from '../../connections/test/standInServices.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { getAthleteThresholds, putAthleteThresholds } from '../../services/athleteThresholds.ts';
import { askIntervals, saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import {
  addReminder,
  createGear,
  deleteReminder,
  listGear,
  replaceGear,
  setActivityGear,
  updateGear,
  updateReminder,
} from './gearClient.ts';

const services = await startServices();
afterAll(services.close);

let phone: TestPhone;
beforeEach(async () => {
  services.reset();
  phone = installTestPhone();
  services.connect(phone);
  await saveIntervalsIcuCredentials('i1', 'key');
});

const gearOf = async (gearId: string) => (await listGear()).find(({ id }) => id === gearId)!;
const namesOf = async (gearId: string) => (await gearOf(gearId)).reminders.map(({ name }) => name);

test('a new reminder can be changed and deleted by the id that the service returned', async () => {
  const limits = { distanceM: 4_000_000, timeS: 0, days: 0, activities: 0 };
  const id = await addReminder('g1', { ...limits, name: 'Wax' });
  await addReminder('g1', { ...limits, name: 'Tyres' });
  expect(await namesOf('g1')).toEqual(['Wax', 'Tyres']);
  expect(await namesOf('g3')).toEqual([]);
  await updateReminder('g1', id, { ...limits, name: 'Wax it' }, true, 30);
  expect((await gearOf('g1')).reminders[0]).toMatchObject({
    id,
    name: 'Wax it',
    snoozedUntil: expect.any(Number),
  });
  await deleteReminder('g1', id);
  expect(await namesOf('g1')).toEqual(['Tyres']);
});

test('gear can be retired, put back in use and replaced', async () => {
  const id = await createGear({ name: 'Gravel', type: 'Bike', retired: false });
  for (const retired of [true, false]) {
    await updateGear(id, { retired });
    expect(await gearOf(id)).toMatchObject({ name: 'Gravel', retired });
  }
  const next = await replaceGear(id);
  expect([(await gearOf(next)).retired, (await gearOf(id)).retired]).toEqual([false, true]);
});

test('the gear of an activity can be set', async () => {
  const activities = await (await askIntervals('/athlete/{me}/activities?oldest=2010-01-01'))!.json<
    { id: string }[]
  >();
  await setActivityGear(activities[0]!.id, 'g1');
  const answer = await askIntervals(`/activity/${activities[0]!.id}`);
  expect(await answer!.json()).toMatchObject({ gear: { id: 'g1' } });
});

test('thresholds are written and read back, with the measured five-minute power', async () => {
  expect(await putAthleteThresholds({ ftp: 251, lthr: 168 })).toBe(true);
  expect(await getAthleteThresholds()).toMatchObject({ ftp: 251, lthr: 168, maxHr: 187, map: 292 });
});
