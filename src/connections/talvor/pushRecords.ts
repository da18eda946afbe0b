import { noteStop, resumeOrder } from './resumeOrder.ts';
import { talvorHttp } from './talvorProtocol.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** Thousands at once take longer than servers and connections allow. */
const AT_ONCE = 500;

/** Sends all records of a collection in parts. Returns false if the server didn't accept them all. */
export async function pushRecords(
  config: TalvorSyncCfg,
  collection: string,
  records: readonly { uid: string }[],
  deleted: readonly string[],
  options?: Parameters<typeof talvorHttp>[3],
): Promise<boolean> {
  const all = await resumeOrder(collection, records);
  // Runs at least once, because there may be deletions to send.
  for (let at = 0; at === 0 || at < all.length; at += AT_ONCE) {
    const part = all.slice(at, at + AT_ONCE);
    const body = { records: part, deleted: at === 0 ? deleted : [] };
    const isAccepted = (await talvorHttp(config, { c: collection }, body, options)) !== null;
    // Noted after each part, in case the page is closed before the rest is sent.
    const isLast = at + AT_ONCE >= all.length;
    await noteStop(collection, isAccepted && isLast ? undefined : part.at(-1)?.uid);
    if (!isAccepted) return false;
  }
  return true;
}
