import { messageOf } from '../../app/errors.ts';
import { readSmlModeName } from '../../library/files/activityFiles.ts';
import type { GpxMetadata } from '../../library/formats/activityGpx.ts';
import { base64ToBytes, fitAscent } from '../../library/formats/fitActivity.ts';
import { escapeXml } from '../../library/formats/gpxWriter.ts';
import { type TakenRecording, takeRecording } from '../../library/import/takeRecording.ts';
import { readTrack } from '../../library/outings/readTracks.ts';
import { activityIdAt, textHash } from '../../library/store/activityUid.ts';
import { phone } from '../../phone/phone.ts';

/** What a watch gave, by log. */
export interface ReadLogs {
  gpx: string[];
  /** Base64. */
  fits: (string | null)[];
  /** Paths. */
  sml: string[];
}

interface StoredLog extends TakenRecording {
  /** By which the watch is told that it needn't give the log again. */
  logId: string;
}

/** Hands a log over to the library; none for one that can't be read, which mustn't stand in the way of those behind it. */
export async function storeLog(
  { gpx, fits, sml }: ReadLogs,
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
  const taken = await takeRecording({
    id: logId,
    // Which watch it was, the log doesn't tell.
    gpx: text.replace(/(<gpx\b[^>]*?\screator=")[^"]*/, (_, before) => before + escapeXml(deviceName)),
    summary,
    fit,
    sml: smlPath ? await phone().files.readBytes(smlPath) : null,
    sport: smlPath && (await readSmlModeName(smlPath)),
    // The watch reckons it with its barometer; the activity's own screen shows that one too.
    ascentM: fit && fitAscent(fit),
  });
  return { ...taken, logId };
}
