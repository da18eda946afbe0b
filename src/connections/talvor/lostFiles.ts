import { severalAtOnce } from '../../base/runs.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import type { SharedKind } from './sharedFiles.ts';

const IN_TURN = 8;
const NEARBY = 50;

/**
 * A server may lose files without noticing: its disk fails, it is restored from a backup, or a hotel's sign-in page
 * took the upload instead. So each exchange asks about a few files that should be there: the latest one, which a
 * backup lacks, those that another phone disagrees about, and the others in turn. If one is lost, those that came
 * shortly before and after it are checked too.
 *
 * `rows`: the recordings whose file is here. Returns true if any of their files has to be sent again.
 */
export async function findLost(
  kind: SharedKind,
  rows: readonly (ActivityRow & { uid: string })[],
): Promise<boolean> {
  const arrivedAt = new Map(rows.map(({ uid, synced_at }) => [uid, synced_at]));
  const unchecked = new Set(kind.unchecked().filter((uid) => arrivedAt.has(uid)));
  const arrived = [...unchecked].sort((one, other) => arrivedAt.get(one)! - arrivedAt.get(other)!);
  const places = new Map(arrived.map((uid, at) => [uid, at]));
  let isSilent = false;

  const lostAmong = async (uids: readonly string[]) => {
    const lost: string[] = [];
    await severalAtOnce(uids, async (uid) => {
      if (isSilent || !unchecked.delete(uid)) return;
      const answer = await kind.check(uid);
      if (answer === 'silent') isSilent = true;
      else if (answer === 'missing') lost.push(uid);
    });
    return lost;
  };

  let lost = await lostAmong([...arrived.slice(-1), ...[...unchecked].slice(0, 1)]);
  let isAnyLost = false;
  do {
    isAnyLost ||= lost.length > 0;
    const around = lost.flatMap((uid) => {
      const at = places.get(uid)!;
      return arrived.slice(Math.max(0, at - NEARBY), at + NEARBY + 1);
    });
    lost = await lostAmong([...around, ...[...unchecked].slice(0, IN_TURN)]);
  } while (lost.length);
  await kind.keep();
  return isAnyLost;
}
