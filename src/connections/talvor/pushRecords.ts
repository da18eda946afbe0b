import { preference, textsByKey } from '../../phone/preferences.ts';
import { talvorHttp } from './talvorProtocol.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** Thousands at once take longer than servers and lines hold. */
const AT_ONCE = 500;

/** By collection: the uid that an exchange which broke off would have sent next. */
const goesOnAt = preference('talvor.sync.goesOnAt', textsByKey, {});

/** Sends all records of a collection, part by part. False when the server didn't take them all. */
export async function pushRecords(
  config: TalvorSyncCfg,
  collection: string,
  records: readonly { uid: string }[],
  deleted: readonly string[],
  options?: Parameters<typeof talvorHttp>[3],
): Promise<boolean> {
  const next = (await goesOnAt.get())[collection];
  // What broke off comes last: a part that the server can't take mustn't keep the others away.
  const from = Math.max(
    0,
    records.findIndex(({ uid }) => uid === next),
  );
  const inOrder = [...records.slice(from), ...records.slice(0, from)];
  for (let at = 0; at === 0 || at < inOrder.length; at += AT_ONCE) {
    const part = { records: inOrder.slice(at, at + AT_ONCE), deleted: at === 0 ? deleted : [] };
    if (await talvorHttp(config, { c: collection }, part, options)) continue;
    const following = inOrder[at + AT_ONCE]?.uid ?? inOrder[0]?.uid ?? '';
    await goesOnAt.change((all) => ({ ...all, [collection]: following }));
    return false;
  }
  if (next) await goesOnAt.change(({ [collection]: _, ...others }) => others);
  return true;
}
