import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import { activityFileVersion, type GarminVolume } from '../garmin/garminStorage.ts';
import type { Stretch } from '../garmin/recordedTracks.ts';

/** Of one FIT file, as it was when it was read. */
interface Told {
  version: string;
  /** Null for what was recorded without places. */
  outing: Stretch | null;
}

type ByFile = Record<string, Told>;

/** By model. Whether anything of it is missing here is for the library to say: it may be emptied. */
const stored = preference<Record<string, ByFile>>(
  'garmin_fits_told_v1',
  json((value): value is Record<string, ByFile> => isRecord(value)),
  {},
);

/** What a device's FIT files told when they were last read: a handheld keeps hundreds of them. */
export async function toldByFits({ model, volumeIndex }: GarminVolume, names: readonly string[]) {
  const { [model]: before = {} } = await stored.get();
  const told: ByFile = Object.fromEntries(
    names.flatMap((name) => (before[name] ? [[name, before[name]]] : [])),
  );
  const versionOf = (name: string) => activityFileVersion(volumeIndex, name).catch(() => null);
  return {
    /** None for a file that is new, or has changed. */
    async unchanged(name: string): Promise<Stretch | null | undefined> {
      const known = told[name];
      return known && known.version === (await versionOf(name)) ? known.outing : undefined;
    },
    async add(name: string, outing: Stretch | null): Promise<void> {
      const version = await versionOf(name);
      if (version) told[name] = { version, outing };
    },
    keep: () => stored.change((all) => ({ ...all, [model]: told })).then(undefined, () => {}),
  };
}
