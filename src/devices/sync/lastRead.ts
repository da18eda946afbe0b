import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import type { Stretch } from '../garmin/recordedTracks.ts';

/** A device's file, or an outing in its log, as it was when it was read. */
interface KnownOuting {
  version: string;
  /** Null for a recording without positions. */
  outing: Stretch | null;
}

type ByName = Record<string, KnownOuting>;

/** By model. This doesn't show whether the library still has the outings: it may have been emptied. */
const stored = preference<Record<string, ByName>>(
  'garmin_fits_told_v1',
  json((value): value is Record<string, ByName> => isRecord(value)),
  {},
);

/** What a device had when it was last read. A handheld keeps hundreds of outings, which needn't all be read again. */
export async function openLastRead(model: string) {
  const { [model]: before = {} } = await stored.get();
  const current: ByName = {};
  return {
    /** Undefined if it is new or has changed. */
    unchanged(name: string, version: string | null): Stretch | null | undefined {
      const known = before[name];
      if (!known || known.version !== version) return undefined;
      current[name] = known;
      return known.outing;
    },
    add(name: string, version: string | null, outing: Stretch | null): void {
      if (version) current[name] = { version, outing };
    },
    /** `isAll`: the device was read to the end, so other entries from before are no longer on it. */
    keep: (isAll: boolean) =>
      stored
        .change((all) => ({ ...all, [model]: isAll ? current : { ...before, ...current } }))
        .then(undefined, () => {}),
  };
}

export type LastRead = Awaited<ReturnType<typeof openLastRead>>;
