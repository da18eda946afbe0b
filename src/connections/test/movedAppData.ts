/*
 * Makes activity rows for tests and carries app data from one test phone to another: the bytes
 * that savedAppData returns can be given to restoredFrom for a second phone. Both install their
 * phone first, because backup and restore work on the installed one, and they leave it installed.
 */
import type { ActivityRow } from '../../library/store/activityStore.ts';
import { installPhone } from '../../phone/phone.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { backupAppDataToFile } from '../appData/appDataBundle.ts';
import { restoreAppDataFromFile } from '../appData/restoreAppData.ts';
import { recordedRun } from './sharingPhones.ts';

/** An activity as a watch reports it, with its track in this phone's folder. */
export const activityRow = (id: string, more?: Partial<ActivityRow>): ActivityRow =>
  recordedRun(id, { device: '', gpx_path: `/Documents/activities/${id}.gpx`, ...more });

export const savedAppData = async (phone: TestPhone): Promise<Uint8Array> => {
  installPhone(phone);
  await backupAppDataToFile();
  // The backup is the file saved last, whatever this phone has saved before.
  return phone.fileDialogs.savedAs.at(-1)!.bytes;
};
export const restoredFrom = async (phone: TestPhone, backup: string | Uint8Array) => {
  installPhone(phone);
  // The dialog needs its file before the restore asks for one.
  phone.fileDialogs.give('backup', backup);
  return restoreAppDataFromFile();
};
