import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import type { Stretch } from '../garmin/recordedTracks.ts';

/** Of one file of a device, or one outing of its log, as it was when it was read. */
interface Told {
  version: string;
  /** Null for what was recorded without places. */
  outing: Stretch | null;
}

type ByName = Record<string, Told>;

/** By model. Whether anything of it is missing here is for the library to say: it may be emptied. */
const stored = preference<Record<string, ByName>>(
  'garmin_fits_told_v1',
  json((value): value is Record<string, ByName> => isRecord(value)),
  {},
);

/** What a device told when it was last read: a handheld keeps hundreds of outings. */
export async function toldBefore(model: string) {
  const { [model]: before = {} } = await stored.get();
  const told: ByName = {};
  return {
    /** None for what is new, or has changed. */
    unchanged(name: string, version: string | null): Stretch | null | undefined {
      const known = before[name];
      if (!known || known.version !== version) return undefined;
      told[name] = known;
      return known.outing;
    },
    add(name: string, version: string | null, outing: Stretch | null): void {
      if (version) told[name] = { version, outing };
    },
    /** `isAll`: what else was told before is no longer on the device. */
    keep: (isAll: boolean) =>
      stored
        .change((all) => ({ ...all, [model]: isAll ? told : { ...before, ...told } }))
        .then(undefined, () => {}),
  };
}

export type ToldBefore = Awaited<ReturnType<typeof toldBefore>>;
