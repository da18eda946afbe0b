import { forgetExchanges } from '../connections/talvor/talvorAccount.ts';
import { forgetSeenRides } from '../devices/bike/importRides.ts';
import { forgetSeenFiles } from '../devices/sync/garminMtp.ts';
import { forgetGivenLogs } from '../devices/sync/knownLogs.ts';
import { forgetImports } from '../library/import/intervalsImport.ts';

/** The notes on what has come so far may outlive the library: by them, nothing of it would ever come again. */
export async function forgetWhatCame(): Promise<void> {
  await Promise.all([
    forgetExchanges(),
    forgetGivenLogs(),
    forgetSeenRides(),
    forgetSeenFiles(),
    forgetImports(),
  ]);
}
