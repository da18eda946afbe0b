import { preference, textsByKey } from '../../phone/preferences.ts';

/**
 * A ride may go on after an import: that which was a device's latest by then is looked at once more. Its size tells at once
 * whether it has grown.
 */

/** In bytes, by the activity's id. */
const latestRides = preference('bikeLatestRides.v1', textsByKey, {});

export interface LatestRide {
  id: string;
  /** In bytes; not a number when unknown. */
  size: number;
}

/** Ids tell the start: the greatest is the latest. */
const latestOf = (ids: readonly string[]) => [...ids].sort().at(-1);

/** Of these rides that a device has, the one that may have grown since the last import. */
export async function rideToLookAtAgain(ids: readonly string[]): Promise<LatestRide | null> {
  const sizes = await latestRides.get();
  const id = ids.find((one) => one in sizes) ?? latestOf(ids);
  return id === undefined ? null : { id, size: Number(sizes[id] ?? Number.NaN) };
}

/** `sizes`: of those that this import has read. */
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
