import { expect, test } from 'vitest';
import { writeGpxFile } from '../../library/files/activityFiles.ts';
import { markActivitySynced } from '../../library/store/activityStore.ts';
import { installPhone } from '../../phone/phone.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { activityRow, savedAppData } from '../test/movedAppData.ts';
import { backupAppDataToFile } from './appDataBundle.ts';
import { appDataJobs } from './appDataJobs.ts';

test('a restore that broke off is told at the next start too, until one has come to its end', async () => {
  const old = installTestPhone();
  await writeGpxFile('20260501T080000', 'track');
  await backupAppDataToFile();
  const backup = old.fileDialogs.savedAs[0]!.bytes;

  const here = installTestPhone();
  const restore = async () => {
    here.fileDialogs.give('backup', backup);
    await appDataJobs().pickToRestore();
    await here.dialogs.press('Restore');
    await expect.poll(() => appDataJobs().get().running).toBeNull();
  };
  const troubleAfterStart = async () => {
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

test('a file that breaks off before its activities is no proof that they are here', async () => {
  const old = installTestPhone();
  await markActivitySynced(activityRow('20260501T080000'));
  const backup = await savedAppData(old);
  const tables = new TextDecoder('latin1').decode(backup).indexOf('library/');

  const here = installTestPhone();
  here.fileDialogs.give('backup', backup.slice(0, tables + 100));
  await appDataJobs().pickToRestore();
  await here.dialogs.press('Restore');
  await expect.poll(() => here.dialogs.open?.message).toMatch(/^Nothing could be restored/);
});
