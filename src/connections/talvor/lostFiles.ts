import { severalAtOnce } from '../../base/runs.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import type { SharedKind } from './sharedFiles.ts';

/** What one exchange may cost: a server that can't give a file's first byte alone gives all of it. */
const MOST_BYTES = 2_000_000;
/** Each answer also takes its time. */
const LEAST_BYTES = 20_000;

const NEARBY = 5;

/**
 * A server may lose files and know nothing of it: its disk fails, it is restored from a backup, or a hotel's sign-in page has
 * taken the upload in its place. So each exchange asks for some of those that should be there: for the last one, which a
 * backup lacks; for those of which another phone tells otherwise than we knew; and for the others in turn. Where one is lost,
 * those that came shortly before and after it are asked for, too.
 *
 * `rows`: those whose file is here. True when any of these has to be sent again.
 */
export async function findLost(
  kind: SharedKind,
  rows: readonly (ActivityRow & { uid: string })[],
): Promise<boolean> {
  const unasked = new Set(kind.unasked());
  const arrived = rows
    .filter(({ uid }) => unasked.has(uid))
    .sort((one, other) => one.synced_at - other.synced_at)
    .map(({ uid }) => uid);
  const places = new Map(arrived.map((uid, at) => [uid, at]));
  let isSilent = false;

  const lostAmong = async (uids: readonly string[], mostBytes = Number.POSITIVE_INFINITY) => {
    const lost: string[] = [];
    let bytes = 0;
    await severalAtOnce(uids, async (uid) => {
      if (isSilent || bytes >= mostBytes || !places.has(uid) || !unasked.delete(uid)) return;
      const answer = await kind.look(uid);
      if (answer === 'silent') isSilent = true;
      else if (answer === 'lost') lost.push(uid);
      else bytes += Math.max(answer.bytes, LEAST_BYTES);
    });
    return lost;
  };

  let lost = await lostAmong([...arrived.slice(-1), ...unasked], MOST_BYTES);
  const isAnyLost = lost.length > 0;
  while (lost.length) {
    const around = lost.flatMap((uid) => {
      const at = places.get(uid)!;
      return arrived.slice(Math.max(0, at - NEARBY), at + NEARBY + 1);
    });
    lost = await lostAmong(around);
  }
  await kind.keep();
  return isAnyLost;
}
