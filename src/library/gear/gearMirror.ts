import { messageOf } from '../../app/errors.ts';
import { either, labelled } from '../../base/language.ts';
import { shared } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import type { SqlValue } from '../../phone/database.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { keepingTotal, unlinkAfterAccountChange } from './gearAccount.ts';
import { createGear, deleteGear, updateGear } from './gearClient.ts';
import {
  editableOf,
  type GearConflict,
  type GearSyncAction,
  isEdited,
  isSameGear,
  planGearSync,
  type Snapshot,
  snapshotOf,
  withTwins,
} from './gearPlan.ts';
import { askForGear, pullerOf, type RemoteShelf, totalsFrom } from './gearPull.ts';
import { sendWaitingReminders } from './gearReminders.ts';
import { type Gear, getAllGear, purgeGear } from './gearStore.ts';
import type { RemoteGear } from './remoteGear.ts';

export type { GearConflict } from './gearPlan.ts';

export interface GearMirrorResult {
  pulled: number;
  pushed: number;
  deleted: number;
  /** Left as they are on both sides until the user chooses. */
  conflicts: GearConflict[];
  /** What intervals.icu refused, as text for the user. */
  refused: string[];
}

/**
 * Syncs the gear with intervals.icu, both ways. Calls during a run share it: two runs at once would send new gear
 * twice.
 */
export const runGearMirror = shared(async (): Promise<GearMirrorResult> => {
  await unlinkAfterAccountChange();
  await sendWaitingReminders();
  const remote = await askForGear();
  const local = await getAllGear(true);
  const { actions, conflicts } = planGearSync(local, remote.gear);
  const result: GearMirrorResult = { pulled: 0, pushed: 0, deleted: 0, conflicts, refused: [] };
  const pull = pullerOf(remote, withTwins(local, remote.gear));
  const inUse = new Set(local.flatMap(({ id, deleted }) => (deleted ? [] : id)));
  const gone = actions.filter((action) => action.kind === 'delete-local' && inUse.has(action.localId));
  for (const action of actions) {
    // If more gear has vanished from the list than is left in it, that is probably an error at intervals.icu, not
    // something the user did.
    if (gone.length > remote.gear.length && gone.includes(action)) continue;
    try {
      result[await runAction(action, local, pull)]++;
    } catch (error) {
      const name =
        'remote' in action ? action.remote.name : local.find(({ id }) => id === action.localId)?.name;
      result.refused.push(labelled(name ?? '', messageOf(error)));
      console.warn('[gear] mirror action failed:', action.kind, messageOf(error));
    }
  }
  try {
    await linkParts();
  } catch (error) {
    console.warn('[gear] component link reconcile failed:', messageOf(error));
  }
  return result;
});

/** Returns what the action counts as. */
async function runAction(
  action: GearSyncAction,
  localGear: readonly Gear[],
  pull: ReturnType<typeof pullerOf>,
): Promise<'pulled' | 'pushed' | 'deleted'> {
  if (action.kind === 'pull-create') {
    await pull(action.remote, undefined);
    return 'pulled';
  }
  const gear = localGear.find(({ id }) => id === action.localId);
  if (!gear) throw new Error(either('This gear is gone', 'Ce matériel n’existe plus'));
  switch (action.kind) {
    case 'pull-update':
      await pull(action.remote, gear);
      return 'pulled';
    case 'link':
      if (isSameGear(gear, action.remote)) await noteLink(gear, action.remote.id, phone().clock.now());
      else {
        await noteExchange(gear, { remote_id: action.remote.id });
        await pushEdit({ ...gear, remoteId: action.remote.id });
      }
      return 'pushed';
    case 'push-create':
      await pushNew(gear);
      return 'pushed';
    case 'push-update':
      await pushEdit(gear);
      return 'pushed';
    case 'push-delete':
      await deleteGear(action.remoteId);
      await purgeGear(gear.id);
      return 'deleted';
    case 'delete-local':
      await purgeGear(gear.id);
      return 'deleted';
  }
}

/** Notes an exchange. Writes only the given columns, because the user may have edited the gear meanwhile. */
async function noteExchange(gear: Gear, columns: Record<string, SqlValue>): Promise<void> {
  const names = Object.keys(columns);
  const sql = `UPDATE gear SET ${names.map((name) => `${name} = ?`).join(', ')} WHERE id = ?`;
  await runTogether([{ sql, values: [...Object.values(columns), gear.id] }]);
}

async function pushNew(gear: Gear): Promise<void> {
  const startedAt = phone().clock.now();
  // If the answer gets lost, this finds the gear there.
  await noteExchange(gear, { remote_snapshot: JSON.stringify(editableOf(gear)) });
  await runTogether([keepingTotal(gear)]);
  const remoteId = await createGear({ ...editableOf(gear), component: gear.parentId ? true : undefined });
  await noteLink(gear, remoteId, startedAt, { unknown: { m: 0, leastM: 0, since: 0 } });
}

/** Notes that intervals.icu knows the gear now. If the user has deleted it meanwhile, the next run deletes it there. */
async function noteLink(gear: Gear, remoteId: string, at: number, snapshot: Snapshot = {}): Promise<void> {
  await noteExchange(gear, {
    remote_id: remoteId,
    last_synced_at: at,
    remote_snapshot: JSON.stringify({ ...snapshot, id: remoteId, ...editableOf(gear) }),
  });
  await run(
    `UPDATE activity_gear_multi SET in_log = NULL
      WHERE activity_id IN (SELECT activity_id FROM activity_gear_multi WHERE gear_id = ?)`,
    [gear.id],
  );
}

async function pushEdit(gear: Gear, wasRetired = snapshotOf(gear)?.retired): Promise<void> {
  if (!gear.remoteId) return;
  const startedAt = phone().clock.now();
  const { name, type, retired } = gear;
  await updateGear(gear.remoteId, { name, type, retired: retired || wasRetired ? retired : undefined });
  await noteExchange(gear, {
    last_synced_at: startedAt,
    remote_snapshot: JSON.stringify({ ...snapshotOf(gear), id: gear.remoteId, ...editableOf(gear) }),
  });
}

/** Tells intervals.icu which parts belong to which gear, where it doesn't know yet. */
async function linkParts(): Promise<void> {
  const all = await getAllGear();
  const owners = new Set(all.flatMap(({ parentId }) => parentId ?? []));
  for (const ownerId of owners) {
    const owner = all.find(({ id }) => id === ownerId);
    if (!owner?.remoteId) continue;
    const componentIds = all.flatMap(({ parentId, remoteId }) =>
      parentId === ownerId && remoteId ? [remoteId] : [],
    );
    const linked = snapshotOf(owner)?.componentIds ?? [];
    if (componentIds.every((id) => linked.includes(id))) continue;
    await updateGear(owner.remoteId, { componentIds });
    await noteExchange(owner, {
      // An edit that is still to be sent must not look as if intervals.icu knew it.
      remote_snapshot: JSON.stringify({ ...editableOf(owner), ...snapshotOf(owner), componentIds }),
    });
  }
}

/** Imports also run in the background. A screen that shows gear reads it again when the count changes. */
export const finishedImports = perPhone(() => createStore({ count: 0 }));

/** Copies all gear from intervals.icu, and returns how many pieces it copied. */
export async function importFromIntervals({ keepLocalEdits = false } = {}): Promise<number> {
  await unlinkAfterAccountChange();
  await sendWaitingReminders();
  const remoteShelf = await askForGear();
  const localGear = withTwins(await getAllGear(true), remoteShelf.gear);
  const localByRemoteId = new Map(localGear.map((gear) => [gear.remoteId, gear]));
  const pull = pullerOf(remoteShelf, localGear);
  let count = 0;
  for (const remote of remoteShelf.gear) {
    const local = localByRemoteId.get(remote.id);
    if (keepLocalEdits && local?.deleted) continue;
    if (keepLocalEdits && local && isEdited(local) && !isSameGear(local, remote)) {
      await refreshTotals(local, remote, remoteShelf);
    } else {
      await pull(remote, local);
    }
    count++;
  }
  finishedImports().set({ count: finishedImports().get().count + 1 });
  return count;
}

/** Updates only the totals. The gear stays marked as edited, so that the edit is still sent. */
async function refreshTotals(gear: Gear, remote: RemoteGear, { askedAt }: RemoteShelf) {
  const { distanceM, timeS, unknown } = await totalsFrom(remote, gear, askedAt);
  await noteExchange(gear, {
    distance_m: distanceM,
    time_s: timeS,
    total_at: askedAt,
    last_synced_at: askedAt,
    updated_at: Math.max(gear.updatedAt, askedAt + 1),
    remote_snapshot: JSON.stringify({ ...editableOf(gear), ...snapshotOf(gear), unknown }),
  });
}

/** Settles a conflict in favour of the phone ("local") or of intervals.icu. */
export async function resolveConflict(conflict: GearConflict, choice: string): Promise<void> {
  const localGear = await getAllGear(true);
  const gear = localGear.find(({ id }) => id === conflict.localId);
  if (!gear) return;
  const isGone = conflict.reason === 'remote-deleted-local-edited';
  if (choice === 'local') {
    if (isGone) return pushNew(gear);
    if (!gear.deleted) return pushEdit(gear, conflict.remote?.retired);
    if (gear.remoteId) await deleteGear(gear.remoteId);
    return purgeGear(gear.id);
  }
  if (isGone) return purgeGear(gear.id);
  const remoteShelf = await askForGear();
  const remote = remoteShelf.gear.find(({ id }) => id === conflict.remoteId);
  return remote ? pullerOf(remoteShelf, localGear)(remote, gear) : purgeGear(gear.id);
}
