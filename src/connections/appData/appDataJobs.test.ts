/*
 * Drives the restore as a user would, by picking a file and pressing the button in the dialog, and
 * checks what the jobs report afterwards.
 */
import { expect, test } from 'vitest';
import { writeGpxFile } from '../../library/files/activityFiles.ts';
import { markActivitySynced } from '../../library/store/activityStore.ts';
import { installPhone } from '../../phone/phone.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { activityRow, savedAppData } from '../test/movedAppData.ts';
import { backupAppDataToFile } from './appDataBundle.ts';
import { appDataJobs } from './appDataJobs.ts';

test('an interrupted restore is still reported after a restart, until a restore completes', async () => {
  const old = installTestPhone();
  await writeGpxFile('20260501T080000', 'track');
  await backupAppDataToFile();
  const backup = old.fileDialogs.savedAs[0]!.bytes;

  const here = installTestPhone();
  const restore = async () => {
    here.fileDialogs.give('backup', backup);
    await appDataJobs().pickToRestore();
    await here.dialogs.press('Restore');
    // Pressing the button only starts the job, so the test waits until nothing is running.
    await expect.poll(() => appDataJobs().get().running).toBeNull();
  };
  const troubleAfterStart = async () => {
    // A copy is a different phone object with the same storage. The jobs start afresh for it, and
    // only what was stored survives, as after a restart.
    installPhone({ ...here });
    await appDataJobs().refresh();
    return appDataJobs().get().trouble;
  };
  here.files.fail = (operation) => operation === 'writeBytes';
  await restore();
  here.files.fail = false;
  expect(await troubleAfterStart()).toContain('stopped halfway');
  await restore();
  expect(await troubleAfterStart()).toBe('');
});

test('a file that ends before its activities doesn’t prove that this phone has them', async () => {
  const old = installTestPhone();
  await markActivitySynced(activityRow('20260501T080000'));
  const backup = await savedAppData(old);
  // Latin-1 gives one character per byte, so the index found in the text is also the offset in the
  // bytes.
  const tables = new TextDecoder('latin1').decode(backup).indexOf('library/');

  const here = installTestPhone();
  // Cuts the file 100 bytes after the first table's name begins, before the activity could be read
  // in full.
  here.fileDialogs.give('backup', backup.slice(0, tables + 100));
  await appDataJobs().pickToRestore();
  await here.dialogs.press('Restore');
  await expect.poll(() => here.dialogs.open?.message).toMatch(/^Nothing could be restored/);
});
