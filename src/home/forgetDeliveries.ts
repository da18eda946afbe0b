import { forgetExchanges } from '../connections/talvor/talvorAccount.ts';
import { forgetSeenRides } from '../devices/bike/importRides.ts';
import { forgetSeenFiles } from '../devices/sync/garminMtp.ts';
import { forgetDeliveredLogs } from '../devices/sync/knownLogs.ts';
import { forgetImports } from '../library/import/intervalsImport.ts';

/** The notes on what was already imported may outlive the library. With them, none of it would be imported again. */
export async function forgetDeliveries(): Promise<void> {
  await Promise.all([
    forgetExchanges(),
    forgetDeliveredLogs(),
    forgetSeenRides(),
    forgetSeenFiles(),
    forgetImports(),
  ]);
}
