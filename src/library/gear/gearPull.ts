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
import { catchUpWithLog, correctedTotal } from './ridesInLog.ts';

/** What intervals.icu held at `askedAt`. It lacks the user's later changes and later activities. */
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
 * The edit time to store with data from intervals.icu. On the user's other devices, the edit with the latest time wins.
 * This data has to win over the edit that we know, but not over one that we haven't received yet. Only when the user
 * brings back deleted gear does it have to win over the deletion, which other devices may have received later.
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

/**
 * The unknown part shrinks when an activity becomes known here or is corrected there. Growth is measured from its
 * lowest value.
 */
function unknownPart(m: number, since: number, before: UnknownPart = { m, leastM: m, since }): UnknownPart {
  return { m, leastM: Math.min(m, before.since === since ? before.leastM : before.m), since };
}

/** The gear's totals, based on what intervals.icu says now. */
export async function totalsFrom(remote: RemoteGear, local: Gear | undefined, askedAt: number) {
  const { knownM, ...total } = await correctedTotal(remote, local?.id ?? remote.id, askedAt);
  const unknownM = Math.max(0, remote.distanceM - knownM);
  const before = local && snapshotOf(local)?.unknown;
  const unknown = unknownPart(unknownM, local?.baselineAt ?? 0, before);
  return { ...total, unknown };
}

/** Returns a function that stores gear from intervals.icu with its reminders, over the local copy if there is one. */
export function pullerOf({ gear: remoteGear, askedAt }: RemoteShelf, localGear: readonly Gear[]) {
  const owners = buildParentMap(remoteGear);
  const idOf = (remoteId: string) => localGear.find((gear) => gear.remoteId === remoteId)?.id ?? remoteId;

  return async (remote: RemoteGear, local: Gear | undefined): Promise<void> => {
    const owner = owners.get(remote.id);
    // A part that no gear lists there yet keeps its owner from here, or it would appear nowhere.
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
      // The service may have only a similar type.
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
    const isFirstPull = local && !snapshotOf(local)?.unknown;
    const reminderStarts = isFirstPull ? [movingReminderStarts(total, id)] : [];
    await runTogether([storingGear(gear, local?.updatedAt), ...reminderStarts, ...reminders]);
  };
}

/** Moves the start of reminders that were made here to the log's total, so that they don't count what came before. */
const movingReminderStarts = (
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
  // Reminders without a remote id exist only here, unless the service has an equal one.
  const ownOnes = all.filter(({ remoteId, deleted }) => !remoteId && !deleted);
  const takeMatch = (reminder: RemoteReminder) => {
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
  const reported = reminders.filter(({ id }) => !settled.includes(id));
  return [
    ...gone.map(({ id }) => purgingReminder(id)),
    ...(await Promise.all(
      reported.map(async (reminder) => {
        const copy = known.find(({ remoteId }) => remoteId === reminder.id) ?? takeMatch(reminder);
        const since = reminder.lastReset ?? (copy ? beganAt(copy) : askedAt);
        // The reminder started at a total of the log, so it needs the same correction as the gear's total.
        const { startingDistanceM: distanceM, startingTimeS: timeS } = reminder;
        const start = await correctedTotal({ distanceM, timeS }, gearId, since);
        const here = { ...reminder, startingDistanceM: start.distanceM, startingTimeS: start.timeS };
        return storingReminder(pulledReminder(here, gearId, copy, askedAt));
      }),
    )),
  ];
}

function pulledReminder(
  { id: remoteId, gearId: _, percentUsed, ...reported }: RemoteReminder,
  gearId: string,
  known: GearReminder | undefined,
  askedAt: number,
): GearReminder {
  const isUnchanged =
    known !== undefined &&
    !known.deleted &&
    Object.entries(reported).every(([field, value]) => known[field as keyof typeof reported] === value);
  return {
    ...reported,
    // Without it, a limit in days would have no start.
    lastReset: reported.lastReset ?? known?.lastReset ?? null,
    id: known?.id ?? newLocalId('rem'),
    remoteId,
    gearId,
    percentUsed,
    updatedAt: editTimeOf(known, isUnchanged, askedAt),
    deleted: false,
  };
}
