import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { type OnSyncProgress, progressReporter } from '../../library/import/syncProgress.ts';
import type { GarminDeviceInfo } from '../garmin/garminStorage.ts';
import { readDevice, type Tally } from './garminDevice.ts';

/**
 * Brings the recordings of Garmin devices into the library, and returns how many were new. Failures are reported, not
 * thrown.
 */
export async function syncGarminActivities(
  info: GarminDeviceInfo,
  onProgress: OnSyncProgress,
): Promise<number> {
  const report = progressReporter(onProgress);
  const volumes = info.volumes.filter(
    ({ hasGarminDeviceXml, activityPath }) => hasGarminDeviceXml && activityPath,
  );
  if (!volumes.length) {
    report('error', {
      error: either('No activity folder found on this device', 'Aucun dossier d’activités sur cet appareil'),
    });
    return 0;
  }
  report('reading');
  const tally: Tally = { current: 0, total: 0, newCount: 0, trackless: 0, unreadable: 0 };
  const reportTally = () => {
    const { current, total, newCount } = tally;
    report('writing', { current, total, newCount });
  };
  const failures: string[] = [];
  for (const volume of volumes) {
    // One device may be unplugged while the other one is read.
    await readDevice({ volume, tally, report: reportTally }).catch((error) =>
      failures.push(messageOf(error) || either('Connection lost', 'Connexion perdue')),
    );
  }
  const { current, total, newCount } = tally;
  if (failures.length) report('error', { current, total, newCount, error: failures.join('\n') });
  else report('done', { current: total, total, newCount, note: noteOf(tally) });
  return newCount;
}

const noteOf = ({ trackless, unreadable }: Tally): string =>
  [
    trackless &&
      counted(
        trackless,
        'recording has no GPS track|recordings have no GPS track',
        'enregistrement est sans trace GPS|enregistrements sont sans trace GPS',
      ),
    unreadable &&
      counted(
        unreadable,
        'file can’t be read|files can’t be read',
        'fichier est illisible|fichiers sont illisibles',
      ),
  ]
    .filter(Boolean)
    .join(', ');
