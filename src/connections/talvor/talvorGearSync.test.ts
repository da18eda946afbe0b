import { afterAll, beforeEach, expect, test } from 'vitest';
import { createReminderNow, deleteReminderNow } from '../../library/gear/gearReminders.ts';
import { getAllGear, getReminders, newGear, purgeGear, upsertGear } from '../../library/gear/gearStore.ts';
import { installPhone } from '../../phone/phone.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorGearSync } from './talvorGearSync.ts';
import { setTalvorSyncCfg } from './talvorServer.ts';

const services = await startServices();
afterAll(services.close);

let first: TestPhone;
let second: TestPhone;

async function on<T>(phone: TestPhone, job: () => Promise<T>): Promise<T> {
  installPhone(phone);
  return job();
}

async function syncBoth(): Promise<void> {
  for (const phone of [first, second, first]) {
    await phone.clock.advance(1000);
    await on(phone, runTalvorGearSync);
  }
}

beforeEach(async () => {
  services.reset();
  first = installTestPhone({ now: Date.now() });
  second = installTestPhone({ now: Date.now() });
  for (const phone of [first, second]) {
    services.connect(phone);
    const url = `${services.address}/talvor/sync.php`;
    await on(phone, () => setTalvorSyncCfg({ url, token: 'secret' }));
  }
});

test('what one phone deletes goes from the other too, and does not come back', async () => {
  const bike = newGear('Gravel', 'Bike');
  await on(first, async () => {
    await upsertGear(bike);
    await createReminderNow(bike, { name: 'Chain', distanceM: 1000, timeS: 0, days: 0, activities: 0 });
  });
  await syncBoth();
  const count = (phone: TestPhone) =>
    on(phone, async () => [(await getAllGear()).length, (await getReminders(bike.id)).length]);
  for (const phone of [first, second]) expect(await count(phone)).toEqual([1, 1]);

  await on(second, async () => deleteReminderNow(bike, (await getReminders(bike.id))[0]!));
  await syncBoth();
  for (const phone of [first, second]) expect(await count(phone)).toEqual([1, 0]);
  await on(first, () => purgeGear(bike.id));
  await syncBoth();
  for (const phone of [first, second]) expect(await count(phone)).toEqual([0, 0]);
});
