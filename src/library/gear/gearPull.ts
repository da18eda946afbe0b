import { phone } from '../../phone/phone.ts';
import { isSameGear } from './gearPlan.ts';
import { type Gear, type GearReminder, storingGear, storingReminder } from './gearRecords.ts';
import { getReminders, newLocalId, purgingReminder, runTogether } from './gearStore.ts';
import { buildParentMap, type RemoteGear, type RemoteReminder } from './remoteGear.ts';

/** Writes gear of intervals.icu, with its reminders, over the local copy if there is one. */
export function pullerOf(remoteGear: readonly RemoteGear[], localGear: readonly Gear[]) {
  const owners = buildParentMap(remoteGear);
  const idOf = (remoteId: string) => localGear.find((gear) => gear.remoteId === remoteId)?.id ?? remoteId;

  return async (remote: RemoteGear, local: Gear | undefined): Promise<void> => {
    const now = phone().clock.now();
    const owner = owners.get(remote.id);
    // A part that no gear lists there yet would else show nowhere here.
    const parentId = owner ? idOf(owner) : remote.component ? (local?.parentId ?? null) : null;
    const isUnchanged = local !== undefined && !local.deleted && isSameGear(local, remote);
    const gear: Gear = {
      id: local?.id ?? remote.id,
      remoteId: remote.id,
      parentId,
      name: remote.name,
      type: remote.type,
      distanceM: remote.distanceM,
      timeS: remote.timeS,
      retired: remote.retired,
      isPrimary: local?.isPrimary ?? false,
      // Other devices of the user take the later time for the later edit.
      updatedAt: isUnchanged ? local.updatedAt : now,
      lastSyncedAt: now,
      remoteSnapshot: JSON.stringify(remote),
      deleted: false,
      startingDistanceM: 0,
      startingTimeS: 0,
      baselineAt: 0,
    };
    // Reminders without a remote id exist only here.
    const known = (await getReminders(gear.id, true)).filter(({ remoteId }) => remoteId !== null);
    const reminders = remote.reminders.map((reminder) =>
      pulledReminder(
        reminder,
        gear.id,
        known.find(({ remoteId }) => remoteId === reminder.id),
        now,
      ),
    );
    const gone = known.filter(({ id }) => !reminders.some((reminder) => reminder.id === id));
    await runTogether([
      storingGear(gear),
      ...gone.map(({ id }) => purgingReminder(id)),
      ...reminders.map(storingReminder),
    ]);
  };
}

function pulledReminder(
  { id: remoteId, gearId: _, percentUsed, ...told }: RemoteReminder,
  gearId: string,
  known: GearReminder | undefined,
  now: number,
): GearReminder {
  const isUnchanged =
    known !== undefined &&
    !known.deleted &&
    Object.entries(told).every(([field, value]) => known[field as keyof typeof told] === value);
  return {
    ...told,
    id: known?.id ?? newLocalId('rem'),
    remoteId,
    gearId,
    percentUsed,
    updatedAt: isUnchanged ? known.updatedAt : now,
    deleted: false,
  };
}
