import { activityExists } from '../../library/files/activityFiles.ts';
import type { BroughtRecording } from '../../library/import/fullerFiles.ts';
import { meetRecording } from '../../library/import/grownRecording.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import { type Arrivals, readArrivals } from '../../library/outings/arrivals.ts';
import type { Recording } from '../../library/outings/sameOuting.ts';
import { getAllSyncedIds } from '../../library/store/activityStore.ts';
import { preference, textList } from '../../phone/preferences.ts';

export const SEEN_KEY = 'bikeImportSeen.v1';
const seenRides = preference(SEEN_KEY, textList, []);

export const forgetSeenRides = (): Promise<void> => seenRides.clear();

/** Tells the rides of one import from those that the library has, had, or turned down before. */
export class BikeImportDedup {
  private readonly arrivals: Arrivals;
  /** Stored or deleted. */
  private readonly ids: Set<string>;
  private readonly seen: Set<string>;

  private constructor(arrivals: Arrivals, ids: Iterable<string>, seen: Iterable<string>) {
    this.arrivals = arrivals;
    this.ids = new Set(ids);
    this.seen = new Set(seen);
  }

  static async load(): Promise<BikeImportDedup> {
    // What an earlier import left as files alone may have grown since.
    await adoptOrphanGpx();
    return new BikeImportDedup(await readArrivals(), await getAllSyncedIds(), await seenRides.get());
  }

  async hasId(id: string): Promise<boolean> {
    return this.seen.has(id) || this.ids.has(id) || activityExists(id);
  }

  /** Gives the whole ride the place of a part of it that the library has. */
  meet(ride: BroughtRecording) {
    return meetRecording(this.arrivals, ride);
  }

  /** Whether another device has told of the ride, or the user has deleted it as told there. */
  async hasRide(ride: Recording): Promise<boolean> {
    return (await this.arrivals.find(ride)) !== null;
  }

  add(id: string, ride: Recording): void {
    this.ids.add(id);
    this.arrivals.add(ride);
  }

  /** The ride needn't be looked at again. */
  markSeen(id: string): void {
    this.seen.add(id);
  }

  /** For the next import. Another device may have added its own rides meanwhile. */
  async save(): Promise<void> {
    await seenRides.change((ids) => [...new Set([...ids, ...this.seen])]).catch(() => {});
  }
}
