import { showError } from '../../app/errors.ts';
import { createStore } from '../../base/store.ts';
import { type GearEntry, readGear } from '../gear/gearEntries.ts';
import { kindKey } from '../gear/gearKinds.ts';
import type { ReminderValues } from '../gear/gearRecords.ts';
import {
  createReminderNow,
  deleteReminderNow,
  resetReminderNow,
  snoozeReminderNow,
} from '../gear/gearReminders.ts';
import {
  editGear,
  type Gear,
  type GearReminder,
  getAssignments,
  makePrimary,
  newGear,
  setAssignments,
  setGearBaseline,
  softDeleteGear,
  upsertGear,
} from '../gear/gearStore.ts';
import { runIntervalsAutoSync } from '../import/intervalsImport.ts';

interface Shelf {
  loading: boolean;
  /** False if the gear couldn't be read: there may be some. */
  isRead: boolean;
  /** All gear and parts. Sorted by name, with primary gear first. */
  gear: readonly GearEntry[];
  /** Ids of the default gear by sport. */
  defaults: ReadonlyMap<string, readonly string[]>;
}

const SNOOZE_DAYS = 30;

/** What the gear screen shows and can do. Failures are shown to the user. */
export function createGearShelf() {
  const store = createStore<Shelf>({ loading: true, isRead: false, gear: [], defaults: new Map() });
  let loads = 0;

  const load = async () => {
    const mine = ++loads;
    const [gear, defaults] = await Promise.all([readGear(), getAssignments()]);
    if (mine === loads) store.set({ isRead: true, gear, defaults });
  };
  /** Returns whether the change was made. */
  const change = async (work: () => Promise<void>): Promise<boolean> => {
    try {
      await work();
      await load();
      return true;
    } catch (error) {
      showError(error);
      return false;
    }
  };

  return {
    ...store,
    async open() {
      await change(async () => {});
      store.set({ loading: false });
      if (await runIntervalsAutoSync().catch(() => false)) await change(async () => {});
    },
    /** Reads the gear again after a change made elsewhere. */
    refresh: () => load().catch(() => {}),
    add: (name: string, type: string) => change(() => upsertGear(newGear(name, type))),
    addPart: (owner: Gear, name: string) => change(() => upsertGear(newGear(name, 'Other', owner.id))),
    rename: ({ id }: Gear, name: string) => change(() => editGear(id, { name })),
    setRetired: ({ id }: Gear, retired: boolean) => change(() => editGear(id, { retired })),
    setStartingKm: ({ id }: Gear, km: number) => change(() => setGearBaseline(id, km)),
    remove: ({ id }: Gear) => change(() => softDeleteGear(id)),
    makePrimary: ({ id, type }: Gear) =>
      change(() => {
        const rivals = store
          .get()
          .gear.filter((gear) => gear.isPrimary && kindKey(gear.type) === kindKey(type));
        return makePrimary(
          id,
          rivals.map((gear) => gear.id).filter((other) => other !== id),
        );
      }),
    addReminder: (owner: Gear, values: ReminderValues) => change(() => createReminderNow(owner, values)),
    /** The user has done the service, so the reminder starts again. */
    finish: (owner: Gear, reminder: GearReminder) => change(() => resetReminderNow(owner, reminder)),
    snooze: (owner: Gear, reminder: GearReminder) =>
      change(() => snoozeReminderNow(owner, reminder, SNOOZE_DAYS)),
    removeReminder: (owner: Gear, reminder: GearReminder) => change(() => deleteReminderNow(owner, reminder)),
    async setDefaults(sport: string, gearIds: readonly string[]) {
      const before = store.get().defaults;
      // Shows the choice at once and ignores any load under way, so that a second tap builds on the first.
      loads++;
      store.set({ defaults: new Map(before).set(sport, gearIds) });
      if (!(await change(() => setAssignments(sport, gearIds)))) store.set({ defaults: before });
    },
  };
}

export type GearShelf = ReturnType<typeof createGearShelf>;
