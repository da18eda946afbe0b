import { activityExists } from '../../library/files/activityFiles.ts';
import { getAllActivities, getDeletedIds } from '../../library/store/activityStore.ts';
import { startMsOf } from '../../library/store/activityUid.ts';
import { preference, textList } from '../../phone/preferences.ts';

export const SEEN_KEY = 'bikeImportSeen.v1';
const seenRides = preference(SEEN_KEY, textList, []);

interface KnownStart {
  epochS: number;
  /** 0 when unknown. */
  durationS: number;
  /** Recorded by the device whose rides are imported, and so by the same clock. */
  isOwn: boolean;
}

const SAME_START_S = 300;
/** Another device may have recorded the same ride by a clock in another time zone. */
const ZONE_SHIFTS_S = [3600, 7200];
const SHIFT_MARGIN_S = 120;

const areAlike = (one: number, other: number) =>
  one <= 0 || other <= 0 || (one / other >= 0.5 && one / other <= 2);

/** Tells the rides of one import from those that the library has, had, or turned down before. */
export class BikeImportDedup {
  private readonly known: KnownStart[] = [];
  private readonly ids = new Set<string>();
  private readonly deleted = new Set<string>();
  private readonly seen = new Set<string>();

  private ownIds = '';

  /** `ownIds`: how the ids of the device's rides begin. */
  static async load(ownIds: string): Promise<BikeImportDedup> {
    const dedup = new BikeImportDedup();
    dedup.ownIds = ownIds;
    const [activities, deleted] = await Promise.all([getAllActivities(), getDeletedIds()]);
    for (const { id, date, duration_s } of activities) dedup.add(id, startMsOf(date) / 1000, duration_s);
    for (const id of deleted) dedup.deleted.add(id);
    for (const id of await seenRides.get()) dedup.seen.add(id);
    return dedup;
  }

  async hasId(id: string): Promise<boolean> {
    return this.seen.has(id) || this.ids.has(id) || this.deleted.has(id) || activityExists(id);
  }

  /** Without a duration, only a start at about the same time counts. */
  hasRide(startS: number, durationS: number | null): boolean {
    return this.known.some((ride) => {
      const apart = Math.abs(startS - ride.epochS);
      if (ride.isOwn) {
        // One clock wrote both. What began once the other had ended is another ride, as after a false start.
        const firstS = startS < ride.epochS ? durationS : ride.durationS;
        const isOver = firstS === null || (firstS > 0 && apart >= firstS);
        return apart <= SAME_START_S && !isOver;
      }
      if (apart <= SAME_START_S) return true;
      if (durationS === null) return false;
      const isShifted = ZONE_SHIFTS_S.some((shift) => Math.abs(apart - shift) <= SHIFT_MARGIN_S);
      return isShifted && areAlike(durationS, ride.durationS);
    });
  }

  add(id: string, startS: number, durationS: number): void {
    this.ids.add(id);
    // A date that can't be read matches nothing.
    if (startS > 0) this.known.push({ epochS: startS, durationS, isOwn: id.startsWith(this.ownIds) });
  }

  /** The ride needn't be looked at again. */
  markSeen(id: string): void {
    this.seen.add(id);
  }

  /** For the next import. */
  save(): Promise<void> {
    return seenRides.keep([...this.seen]);
  }
}
