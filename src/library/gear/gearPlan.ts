import { logTypeOf } from './gearKinds.ts';
import type { Gear } from './gearRecords.ts';
import { buildParentMap, type RemoteGear } from './remoteGear.ts';

/** The fields that both sides may change, and that are compared. */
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
  /** Null if the gear was deleted on intervals.icu. */
  remote: GearEditable | null;
}

export interface GearSyncPlan {
  actions: GearSyncAction[];
  conflicts: GearConflict[];
}

export const editableOf = ({ name, type, retired }: GearEditable): GearEditable => ({ name, type, retired });

export const isSameGear = (one: GearEditable, other: GearEditable): boolean =>
  one.name === other.name && logTypeOf(one.type) === logTypeOf(other.type) && one.retired === other.retired;

export const isEdited = ({ updatedAt, lastSyncedAt }: Gear): boolean => updatedAt > lastSyncedAt;

/** The part of intervals.icu's total that doesn't come from activities known here, in metres. */
export interface UnknownPart {
  m: number;
  /** The lowest value since the user set the gear's total, at `since`. */
  leastM: number;
  since: number;
}

export type Snapshot = Partial<RemoteGear> & { unknown?: UnknownPart };

/** The gear as intervals.icu had it at the last exchange. */
export function snapshotOf({ remoteSnapshot }: Gear): Snapshot | null {
  try {
    return JSON.parse(remoteSnapshot) as Snapshot | null;
  } catch {
    return null;
  }
}

/** `local` includes deleted gear. */
export function planGearSync(local: readonly Gear[], remote: readonly RemoteGear[]): GearSyncPlan {
  const plan: GearSyncPlan = { actions: [], conflicts: [] };
  const remoteById = new Map(remote.map((gear) => [gear.id, gear]));
  const linked = withTwins(local, remote);
  const known = new Set(linked.map(({ remoteId }) => remoteId));
  for (const [i, gear] of linked.entries()) {
    const twin = remoteById.get(gear.remoteId ?? '');
    if (twin && gear.remoteId !== local[i]?.remoteId) {
      plan.actions.push({ kind: 'link', localId: gear.id, remote: twin });
      continue;
    }
    const step = planOne(gear, twin);
    if (!step) continue;
    if ('reason' in step) plan.conflicts.push(step);
    else plan.actions.push(step);
  }
  for (const gear of remote) {
    if (!known.has(gear.id)) plan.actions.push({ kind: 'pull-create', remote: gear });
  }
  return plan;
}

/** What identifies gear when no id does. */
export interface NamedGear {
  name: unknown;
  type: string;
  /** For a part, the name of the gear that it belongs to, if known. */
  ownerName?: unknown;
}

export const isNamesake = (one: NamedGear, other: NamedGear): boolean =>
  one.name === other.name &&
  logTypeOf(one.type) === logTypeOf(other.type) &&
  (one.ownerName === undefined || other.ownerName === undefined || one.ownerName === other.ownerName);

/**
 * Returns the gear here. Gear without a link gets the id of its twin on intervals.icu, if there is one. New gear may
 * have arrived there although the answer got lost; sent again or copied back, it would exist twice. It may have been
 * renamed since, and parts of different gear may share a name. An id that intervals.icu has never given to this phone
 * counts as missing: another phone of the user may have it from another account.
 */
export function withTwins(all: readonly Gear[], remote: readonly RemoteGear[]): Gear[] {
  const there = new Set(remote.map(({ id }) => id));
  const isReported = (gear: Gear) => there.has(gear.remoteId ?? '') || snapshotOf(gear)?.id === gear.remoteId;
  const local = all.map((gear) => (isReported(gear) ? gear : { ...gear, remoteId: null }));
  const known = new Set(local.map(({ remoteId }) => remoteId));
  const unknown = new Set(remote.filter(({ id }) => !known.has(id)));
  const owners = buildParentMap(remote);
  const nameHere = new Map(local.map(({ id, name }) => [id, name]));
  const nameThere = new Map(remote.map(({ id, name }) => [id, name]));
  return local.map((gear) => {
    if (gear.remoteId || gear.deleted) return gear;
    const ownerName = nameHere.get(gear.parentId ?? '') ?? null;
    const twin = [...unknown].find(({ id, name, type }) =>
      [gear.name, snapshotOf(gear)?.name].some((own) =>
        isNamesake(
          { name: own, type: gear.type, ownerName },
          { name, type, ownerName: nameThere.get(owners.get(id) ?? '') },
        ),
      ),
    );
    if (!twin) return gear;
    unknown.delete(twin);
    return { ...gear, remoteId: twin.id };
  });
}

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
