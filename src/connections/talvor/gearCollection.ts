import { type Answer, numberOr0, records } from '../../phone/answers.ts';
import type { Database } from '../../phone/database.ts';
import type { Preference } from '../../phone/preferences.ts';
import { pushRecords } from './pushRecords.ts';
import { pullChanges } from './talvorAccount.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** One kind of what phones tell each other of the gear: how it goes to the server and comes back. */
export interface Collection {
  name: string;
  lastPull: Preference<number>;
  /**
   * Ids of what was deleted when we last told the server: it repeats them, though the user may have it back. None where
   * nothing is ever deleted.
   */
  toldDeletions?: Preference<string[]>;
  /** Takes what other phones tell. How many records told something new. */
  take(db: Database, incoming: readonly Answer[], deleted?: readonly string[]): Promise<number>;
  /** All that is here. */
  all(db: Database): Promise<Told>;
}

export interface Told {
  records: readonly ({ uid: string } & Record<string, unknown>)[];
  deleted: readonly string[];
}

/** The server wants the token's header here even when there is none. */
const SEND_TOKEN = { alwaysSendToken: true };

/** How many records told something new, or null when the server gave no answer. */
export async function pull(
  db: Database,
  config: TalvorSyncCfg,
  { name, lastPull, toldDeletions, take }: Collection,
): Promise<number | null> {
  const answer = await pullChanges(config, name, await lastPull.get(), SEND_TOKEN);
  if (!answer) return null;
  const told = new Set(await toldDeletions?.get());
  const deleted = Array.isArray(answer.deleted) ? answer.deleted.filter(Boolean).map(String) : [];
  const written = await take(
    db,
    records(answer.records),
    deleted.filter((id) => !told.has(id)),
  );
  const serverNow = numberOr0(answer.now);
  if (serverNow) await lastPull.set(serverNow);
  return written;
}

/** How many records were sent, or null when the server didn't take them. */
export async function push(
  db: Database,
  config: TalvorSyncCfg,
  { name, toldDeletions, all }: Collection,
): Promise<number | null> {
  const { records, deleted } = await all(db);
  if (!(await pushRecords(config, name, records, deleted, SEND_TOKEN))) return null;
  await toldDeletions?.set([...deleted]);
  return records.length;
}
