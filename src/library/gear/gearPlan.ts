import type { Gear } from './gearRecords.ts';
import { type RemoteGear, remoteTypeOf } from './remoteGear.ts';

/** What both sides may change, and what is compared. */
export interface GearEditable {
  name: string;
  type: string;
  retired: boolean;
}

export type GearSyncAction =
  | { kind: 'push-create' | 'push-update' | 'delete-local'; localId: string }
  | { kind: 'push-delete'; localId: string; remoteId: string }
  | { kind: 'pull-update' | 'link'; localId: string; remote: RemoteGear }
  | { kind: 'pull-create'; remote: RemoteGear };

/** Both sides were changed: the user has to choose. */
export interface GearConflict {
  localId: string;
  remoteId: string;
  reason: 'both-edited' | 'remote-deleted-local-edited' | 'local-deleted-remote-edited';
  local: GearEditable;
  /** None when intervals.icu has deleted the gear. */
  remote: GearEditable | null;
}

export interface GearSyncPlan {
  actions: GearSyncAction[];
  conflicts: GearConflict[];
}

export const editableOf = ({ name, type, retired }: GearEditable): GearEditable => ({ name, type, retired });

export const isSameGear = (one: GearEditable, other: GearEditable): boolean =>
  one.name === other.name &&
  remoteTypeOf(one.type) === remoteTypeOf(other.type) &&
  one.retired === other.retired;

export const isEdited = ({ updatedAt, lastSyncedAt }: Gear): boolean => updatedAt > lastSyncedAt;

/** The gear as intervals.icu had it at the last exchange. */
export function snapshotOf({ remoteSnapshot }: Gear): Partial<RemoteGear> | null {
  try {
    return JSON.parse(remoteSnapshot) as Partial<RemoteGear> | null;
  } catch {
    return null;
  }
}

/** `local` holds deleted gear too. */
export function planGearSync(local: readonly Gear[], remote: readonly RemoteGear[]): GearSyncPlan {
  const plan: GearSyncPlan = { actions: [], conflicts: [] };
  const remoteById = new Map(remote.map((gear) => [gear.id, gear]));
  const known = new Set(local.map(({ remoteId }) => remoteId));
  for (const gear of local) {
    const twin = gear.remoteId || gear.deleted ? undefined : unknownTwinOf(gear, remote, known);
    if (twin) {
      known.add(twin.id);
      plan.actions.push({ kind: 'link', localId: gear.id, remote: twin });
      continue;
    }
    const step = planOne(gear, gear.remoteId ? remoteById.get(gear.remoteId) : undefined);
    if (!step) continue;
    if ('reason' in step) plan.conflicts.push(step);
    else plan.actions.push(step);
  }
  for (const gear of remote) {
    if (!known.has(gear.id)) plan.actions.push({ kind: 'pull-create', remote: gear });
  }
  return plan;
}

/** New gear may have arrived there although the answer got lost: sent again, it would stand there twice. */
const unknownTwinOf = (gear: Gear, remote: readonly RemoteGear[], known: ReadonlySet<string | null>) =>
  remote.find(
    (other) => !known.has(other.id) && other.name === gear.name && other.type === remoteTypeOf(gear.type),
  );

function planOne(gear: Gear, remote: RemoteGear | undefined): GearSyncAction | GearConflict | null {
  const { id: localId, remoteId } = gear;
  if (!remoteId) return gear.deleted ? null : { kind: 'push-create', localId };
  const conflict = (reason: GearConflict['reason']): GearConflict => ({
    localId,
    remoteId,
    reason,
    local: editableOf(gear),
    remote: remote ? editableOf(remote) : null,
  });
  if (!remote) {
    return gear.deleted || !isEdited(gear)
      ? { kind: 'delete-local', localId }
      : conflict('remote-deleted-local-edited');
  }
  const snapshot = snapshotOf(gear);
  const isRemoteChanged = !isSameGear(remote, snapshot ? (snapshot as GearEditable) : gear);
  if (gear.deleted) {
    return isRemoteChanged
      ? conflict('local-deleted-remote-edited')
      : { kind: 'push-delete', localId, remoteId };
  }
  if (isSameGear(gear, remote)) return null;
  if (!isEdited(gear)) return { kind: 'pull-update', localId, remote };
  return isRemoteChanged ? conflict('both-edited') : { kind: 'push-update', localId };
}
