import type { SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import { listGear } from './gearClient.ts';
import { logTypeOf } from './gearKinds.ts';
import { isSameGear, snapshotOf, type UnknownPart } from './gearPlan.ts';
import { type Gear, type GearReminder, isSameReminder, storingGear, storingReminder } from './gearRecords.ts';
import { getReminders, newGear, newLocalId, purgingReminder, waitingReminders } from './gearStore.ts';
import { beganAt } from './gearUsage.ts';
import { buildParentMap, type RemoteGear, type RemoteReminder } from './remoteGear.ts';
import { asRiddenHere, catchUpWithLog } from './ridesInLog.ts';

/** What intervals.icu held at `askedAt`. It knows nothing of what the user did later, and of later activities. */
export interface RemoteShelf {
  gear: RemoteGear[];
  askedAt: number;
}

export async function askForGear(): Promise<RemoteShelf> {
  const askedAt = phone().clock.now();
  await catchUpWithLog(askedAt);
  return { gear: await listGear(), askedAt };
}

/**
 * Other devices of the user take the later time for the later edit. What intervals.icu tells follows the edit that
 * we knew, but is not later than one that we have yet to hear of. Only what the user fetches back after deleting it has
 * to win over the deletion, which they may have taken later.
 */
function editTimeOf(
  known: { updatedAt: number; deleted: boolean } | undefined,
  isUnchanged: boolean,
  askedAt: number,
): number {
  if (!known) return 0;
  const next = known.updatedAt + (isUnchanged ? 0 : 1);
  return known.deleted ? Math.max(next, askedAt) : next;
}

/** It shrinks where an activity gets known here, or is put right there: what it grows by later counts from there. */
function unknownPart(m: number, since: number, before: UnknownPart = { m, leastM: m, since }): UnknownPart {
  return { m, leastM: Math.min(m, before.since === since ? before.leastM : before.m), since };
}

/** What gear has done by what intervals.icu tells now. */
export async function totalsFrom(remote: RemoteGear, local: Gear | undefined, askedAt: number) {
  const { knownM, ...total } = await asRiddenHere(remote, local?.id ?? remote.id, askedAt);
  const unknownM = Math.max(0, remote.distanceM - knownM);
  const before = local && snapshotOf(local)?.unknown;
  const unknown = unknownPart(unknownM, local?.baselineAt ?? 0, before);
  return { ...total, unknown };
}

/** Writes gear of intervals.icu, with its reminders, over the local copy if there is one. */
export function pullerOf({ gear: remoteGear, askedAt }: RemoteShelf, localGear: readonly Gear[]) {
  const owners = buildParentMap(remoteGear);
  const idOf = (remoteId: string) => localGear.find((gear) => gear.remoteId === remoteId)?.id ?? remoteId;

  return async (remote: RemoteGear, local: Gear | undefined): Promise<void> => {
    const owner = owners.get(remote.id);
    // A part that no gear lists there yet would else show nowhere here.
    const parentId = owner ? idOf(owner) : remote.component ? (local?.parentId ?? null) : null;
    const isUnchanged = local !== undefined && !local.deleted && isSameGear(local, remote);
    const id = local?.id ?? remote.id;
    const { unknown, ...total } = await totalsFrom(remote, local, askedAt);
    const gear: Gear = {
      ...(local ?? newGear(remote.name, remote.type)),
      id,
      remoteId: remote.id,
      parentId,
      name: remote.name,
      // The service may know the kind only as its nearest one.
      type: local && logTypeOf(local.type) === remote.type ? local.type : remote.type,
      ...total,
      retired: remote.retired,
      updatedAt: editTimeOf(local, isUnchanged, askedAt),
      totalAt: askedAt,
      lastSyncedAt: askedAt,
      remoteSnapshot: JSON.stringify({ ...remote, unknown }),
      deleted: false,
    };
    const reminders = await pullingReminders(remote, id, askedAt);
    const isFirstTold = local && !snapshotOf(local)?.unknown;
    const goingOn = isFirstTold ? [goingOnFrom(total, id)] : [];
    await runTogether([storingGear(gear, local?.updatedAt), ...goingOn, ...reminders]);
  };
}

/** What the log knew of gear before it was found here doesn't wear it by the reminders that were made here. */
const goingOnFrom = (
  { distanceM, timeS }: Pick<Gear, 'distanceM' | 'timeS'>,
  gearId: string,
): SqlStatement => ({
  sql: `UPDATE gear_reminder SET starting_distance_m = max(starting_distance_m, ?),
      starting_time_s = max(starting_time_s, ?), last_reset = last_reset + 1
    WHERE gear_id = ? AND coalesce(remote_id, '') = ''`,
  values: [distanceM, timeS, gearId],
});

async function pullingReminders(
  { reminders }: RemoteGear,
  gearId: string,
  askedAt: number,
): Promise<SqlStatement[]> {
  const all = await getReminders(gearId, true);
  const known = all.filter(({ remoteId }) => remoteId);
  // Those without a remote id exist only here, unless the service tells of the same.
  const ownOnes = all.filter(({ remoteId, deleted }) => !remoteId && !deleted);
  const takeTwinOf = (reminder: RemoteReminder) => {
    const at = ownOnes.findIndex((own) => isSameReminder(own, reminder));
    return at < 0 ? undefined : ownOnes.splice(at, 1)[0];
  };
  const waiting = await waitingReminders();
  const settled = known
    .filter(({ id, updatedAt }) => updatedAt > askedAt || waiting.has(id))
    .map(({ remoteId }) => remoteId);
  const gone = known.filter(
    ({ deleted, remoteId }) =>
      !deleted && !settled.includes(remoteId) && !reminders.some(({ id }) => id === remoteId),
  );
  const told = reminders.filter(({ id }) => !settled.includes(id));
  return [
    ...gone.map(({ id }) => purgingReminder(id)),
    ...(await Promise.all(
      told.map(async (reminder) => {
        const copy = known.find(({ remoteId }) => remoteId === reminder.id) ?? takeTwinOf(reminder);
        const since = reminder.lastReset ?? (copy ? beganAt(copy) : askedAt);
        // It began with the gear's whole total, as the gear has it here.
        const { startingDistanceM: distanceM, startingTimeS: timeS } = reminder;
        const start = await asRiddenHere({ distanceM, timeS }, gearId, since);
        const here = { ...reminder, startingDistanceM: start.distanceM, startingTimeS: start.timeS };
        return storingReminder(pulledReminder(here, gearId, copy, askedAt));
      }),
    )),
  ];
}

function pulledReminder(
  { id: remoteId, gearId: _, percentUsed, ...told }: RemoteReminder,
  gearId: string,
  known: GearReminder | undefined,
  askedAt: number,
): GearReminder {
  const isUnchanged =
    known !== undefined &&
    !known.deleted &&
    Object.entries(told).every(([field, value]) => known[field as keyof typeof told] === value);
  return {
    ...told,
    // Without it, a limit of days would count from nowhere.
    lastReset: told.lastReset ?? known?.lastReset ?? null,
    id: known?.id ?? newLocalId('rem'),
    remoteId,
    gearId,
    percentUsed,
    updatedAt: editTimeOf(known, isUnchanged, askedAt),
    deleted: false,
  };
}
