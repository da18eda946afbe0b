import type { ActivityRow } from '../../library/store/activityStore.ts';
import { installPhone } from '../../phone/phone.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { backupAppDataToFile } from '../appData/appDataBundle.ts';
import { restoreAppDataFromFile } from '../appData/restoreAppData.ts';

/** An activity of May 2026, told as its id tells it. */
export const activityRow = (id: string, more: Partial<ActivityRow> = {}): ActivityRow => ({
  id,
  synced_at: 1000,
  gpx_path: `/Documents/activities/${id}.gpx`,
  date: `2026-05-${id.slice(6, 8)}T08:00:00.000Z`,
  duration_s: 3600,
  distance_m: 10_000,
  d_plus: 1,
  activity_type: 'Running',
  device: '',
  updated_at: 1000,
  energy_kcal: 0,
  ...more,
});

export const savedAppData = async (phone: TestPhone): Promise<Uint8Array> => {
  installPhone(phone);
  await backupAppDataToFile();
  return phone.fileDialogs.savedAs.at(-1)!.bytes;
};
export const restoredFrom = (phone: TestPhone, backup: string | Uint8Array) => {
  installPhone(phone);
  phone.fileDialogs.give('backup', backup);
  return restoreAppDataFromFile();
};
