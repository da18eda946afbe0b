import { getDb } from '../../library/store/libraryDatabase.ts';
import { pull, push } from './gearCollection.ts';
import { gear, reminders } from './gearTables.ts';
import { gearDefaults, gearUse } from './gearUse.ts';
import { nothingSynced, type TalvorSyncResult } from './talvorProtocol.ts';
import { getTalvorSyncCfg } from './talvorServer.ts';

/** Exchanges gear and everything that belongs to it with the user's server. */
export async function runTalvorGearSync(): Promise<TalvorSyncResult> {
  const config = await getTalvorSyncCfg();
  if (!config) return nothingSynced();
  const db = await getDb();
  const pulled = await pull(db, config, gear);
  if (pulled === null) return nothingSynced();
  const pushed = await push(db, config, gear);
  if (pushed === null) return nothingSynced(pulled);
  // If a server doesn't accept these, only the gear's totals are shared.
  for (const use of [gearUse, gearDefaults]) {
    if ((await pull(db, config, use)) !== null) await push(db, config, use);
  }
  await pull(db, config, reminders);
  await push(db, config, reminders);
  return { pulled, pushed, ok: true };
}
