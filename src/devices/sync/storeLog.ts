import { messageOf } from '../../app/errors.ts';
import { readSmlModeName } from '../../library/files/activityFiles.ts';
import type { GpxMetadata } from '../../library/formats/activityGpx.ts';
import { base64ToBytes, fitAscent } from '../../library/formats/fitActivity.ts';
import { escapeXml } from '../../library/formats/gpxWriter.ts';
import { type AddedRecording, addRecording } from '../../library/import/addRecording.ts';
import { readTrack } from '../../library/outings/readTracks.ts';
import { canonicalSportName, isKnownSport } from '../../library/sports/sportNames.ts';
import { activityIdAt, textHash } from '../../library/store/activityUid.ts';
import { phone } from '../../phone/phone.ts';

/** The files that a watch delivered, in the order of its logs. */
export interface WatchLogs {
  gpx: string[];
  /** Base64. */
  fits: (string | null)[];
  /** File paths. */
  sml: string[];
}

interface StoredLog extends AddedRecording {
  /** The id by which the watch is asked not to deliver the log again. */
  logId: string;
}

/** Passes a log to the library. Returns null if the log can't be read, so that the logs after it are still stored. */
export async function storeLog(
  { gpx, fits, sml }: WatchLogs,
  index: number,
  deviceName = '',
): Promise<StoredLog | null> {
  const [text, smlPath] = [gpx[index]!, sml[index]];
  let summary: GpxMetadata;
  try {
    summary = await readTrack('extractGpxMetadata', text);
  } catch (error) {
    console.log('[sync] a log was skipped, its summary does not read:', messageOf(error));
    return null;
  }
  const logId = activityIdAt(summary.date) || `log_${textHash(text)}`;
  const fit = fits[index] ? base64ToBytes(fits[index]) : null;
  const added = await addRecording({
    id: logId,
    // The log doesn't say which watch it is from.
    gpx: text.replace(/(<gpx\b[^>]*?\screator=")[^"]*/, (_, before) => before + escapeXml(deviceName)),
    summary,
    fit,
    sml: smlPath ? await phone().files.readBytes(smlPath) : null,
    sport: smlPath && sportOf(await readSmlModeName(smlPath), summary.activityType),
    // The watch measures the ascent with its barometer. The activity's page shows the same value.
    ascentM: fit && fitAscent(fit),
  });
  return { ...added, logId };
}

/**
 * The name of the sport mode, which may be more precise than the log's own sport. People call their modes as they like,
 * though, and an activity whose sport is unknown is missing from its sport's totals and gets no default gear.
 */
const sportOf = (modeName: string, logged: string): string =>
  isSport(logged) && !isSport(modeName) ? logged : modeName;

const isSport = (name: string): boolean => isKnownSport(canonicalSportName(name));
