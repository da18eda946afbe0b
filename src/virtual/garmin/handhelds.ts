/*
 * Lets several handhelds answer as one module by giving them separate blocks of ten volume
 * numbers. Connecting gathers the volumes of the plugged handhelds, and a later call carries a
 * volume number that leads back to its owner, which receives the number unchanged. The text that
 * names the attached devices is built from the same plugged state.
 */
import type { GarminModule } from '../../phone/modules/garmin.ts';
import type { Handheld } from './handheld.ts';

/** The number of volume numbers that are reserved for each handheld. */
const VOLUMES_EACH = 10;
export const firstVolumeOf = (at: number): number => at * VOLUMES_EACH;

/** Combines several handhelds on the phone's cable into one module. */
export function joinedHandhelds(handhelds: readonly [Handheld, ...Handheld[]]): GarminModule {
  const [first] = handhelds;
  // Volume 13 gives floor(1.3) = 1, the second handheld, so a handheld's position in the list must
  // match the block its volumes are numbered from. A number beyond the last block falls back to
  // the first handheld.
  const holder = (volumeIndex: number): GarminModule =>
    (handhelds[Math.floor(volumeIndex / VOLUMES_EACH)] ?? first).module;
  return {
    on: first.module.on,
    async connect() {
      const plugged = handhelds.filter((handheld) => handheld.isPlugged());
      // With nothing plugged in, the first handheld's own answer stands for the empty cable.
      if (!plugged.length) return first.module.connect();
      const found = await Promise.all(plugged.map(({ module }) => module.connect()));
      return {
        volumes: found.flatMap(({ volumes }) => volumes),
        hasSdCard: found.some(({ hasSdCard }) => hasSdCard),
      };
    },
    listActivityFiles: (volumeIndex) => holder(volumeIndex).listActivityFiles(volumeIndex),
    readActivityFile: (volumeIndex, name) => holder(volumeIndex).readActivityFile(volumeIndex, name),
    activityFileVersion: (volumeIndex, name) => holder(volumeIndex).activityFileVersion(volumeIndex, name),
    listGpxDirFiles: (volumeIndex) => holder(volumeIndex).listGpxDirFiles(volumeIndex),
    readGpxDirFile: (volumeIndex, name) => holder(volumeIndex).readGpxDirFile(volumeIndex, name),
    writeGpxToSdCard: (volumeIndex, name, gpx) =>
      holder(volumeIndex).writeGpxToSdCard(volumeIndex, name, gpx),
  };
}

/** The phone's description of the attached devices. It differs for each set of devices. */
export const attachedHandhelds = (handhelds: readonly Handheld[]): string => {
  const plugged = handhelds.filter((handheld) => handheld.isPlugged()).map(({ model }) => model.name);
  return plugged.length ? ['garmin-storage', ...plugged].join(' ') : 'none';
};
