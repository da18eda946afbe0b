import { goingOn, noteEnd } from './brokenOff.ts';
import { talvorHttp } from './talvorProtocol.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** Thousands at once take longer than servers and lines hold. */
const AT_ONCE = 500;

/** Sends all records of a collection, part by part. False when the server didn't take them all. */
export async function pushRecords(
  config: TalvorSyncCfg,
  collection: string,
  records: readonly { uid: string }[],
  deleted: readonly string[],
  options?: Parameters<typeof talvorHttp>[3],
): Promise<boolean> {
  const all = await goingOn(collection, records);
  // Once in any case: there may be deletions to tell.
  for (let at = 0; at === 0 || at < all.length; at += AT_ONCE) {
    const part = all.slice(at, at + AT_ONCE);
    const body = { records: part, deleted: at === 0 ? deleted : [] };
    const isTaken = (await talvorHttp(config, { c: collection }, body, options)) !== null;
    // Also for a page that is closed before the others are sent.
    const isLast = at + AT_ONCE >= all.length;
    await noteEnd(collection, isTaken && isLast ? undefined : part.at(-1)?.uid);
    if (!isTaken) return false;
  }
  return true;
}
