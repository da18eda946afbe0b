import { preference, textsByKey } from '../../phone/preferences.ts';

/**
 * A ride may continue after an import, so the next import checks the ride that was the device's latest once more. Its
 * size shows whether it has grown.
 */

/** Sizes in bytes, by the activity's id. */
const latestRides = preference('bikeLatestRides.v1', textsByKey, {});

export interface LatestRide {
  id: string;
  /** In bytes; NaN if unknown. */
  size: number;
}

/** Ids contain the start time, so the greatest one is the latest. */
const latestOf = (ids: readonly string[]) => [...ids].sort().at(-1);

/** Returns the ride on a device that may have grown since the last import. */
export async function rideToRecheck(ids: readonly string[]): Promise<LatestRide | null> {
  const sizes = await latestRides.get();
  const id = ids.find((one) => one in sizes) ?? latestOf(ids);
  return id === undefined ? null : { id, size: Number(sizes[id] ?? Number.NaN) };
}

/** `sizes`: the rides that this import has read. */
export async function keepLatestRide(
  ids: readonly string[],
  sizes: ReadonlyMap<string, number>,
): Promise<void> {
  const id = latestOf(ids);
  if (id === undefined) return;
  await latestRides
    .change((before) => {
      const others = Object.entries(before).filter(([other]) => !ids.includes(other));
      const size = sizes.get(id) ?? before[id];
      return Object.fromEntries(size === undefined ? others : [...others, [id, String(size)]]);
    })
    .catch(() => {});
}
