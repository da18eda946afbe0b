import { type Answer, numberOr0, records } from '../../phone/answers.ts';
import type { Database } from '../../phone/database.ts';
import type { Preference } from '../../phone/preferences.ts';
import { pushRecords } from './pushRecords.ts';
import { pullChanges } from './talvorAccount.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** One kind of gear data that phones share, with how it is sent and received. */
export interface Collection {
  name: string;
  lastPull: Preference<number>;
  /**
   * The ids that we last reported as deleted. The server repeats them, though the user may have restored the gear
   * since. Absent if nothing is ever deleted from this collection.
   */
  reportedDeletions?: Preference<string[]>;
  /** Stores what other phones report. Returns how many records had something new. */
  receive(db: Database, incoming: readonly Answer[], deleted?: readonly string[]): Promise<number>;
  /** Everything that this phone has. */
  all(db: Database): Promise<OutgoingRecords>;
}

export interface OutgoingRecords {
  records: readonly ({ uid: string } & Record<string, unknown>)[];
  deleted: readonly string[];
}

/** For gear, the server expects the token's header even without a token. */
const SEND_TOKEN = { alwaysSendToken: true };

/** Returns how many records had something new, or null if the server didn't answer. */
export async function pull(
  db: Database,
  config: TalvorSyncCfg,
  { name, lastPull, reportedDeletions, receive }: Collection,
): Promise<number | null> {
  const answer = await pullChanges(config, name, await lastPull.get(), SEND_TOKEN);
  if (!answer) return null;
  const reported = new Set(await reportedDeletions?.get());
  const deleted = Array.isArray(answer.deleted) ? answer.deleted.filter(Boolean).map(String) : [];
  const written = await receive(
    db,
    records(answer.records),
    deleted.filter((id) => !reported.has(id)),
  );
  const serverNow = numberOr0(answer.now);
  if (serverNow) await lastPull.set(serverNow);
  return written;
}

/** Returns how many records were sent, or null if the server didn't accept them. */
export async function push(
  db: Database,
  config: TalvorSyncCfg,
  { name, reportedDeletions, all }: Collection,
): Promise<number | null> {
  const { records, deleted } = await all(db);
  if (!(await pushRecords(config, name, records, deleted, SEND_TOKEN))) return null;
  await reportedDeletions?.set([...deleted]);
  return records.length;
}
