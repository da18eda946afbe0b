import { textBetween } from '../../base/xml.ts';
import { activityFileStem } from '../../library/files/activityFiles.ts';
import { type FitParseResult, parsedFitToGpx, parseFit } from '../../library/formats/fitActivity.ts';
import { readTrack } from '../../library/formats/readTracks.ts';
import { fullerFirst } from '../../library/outings/fullerRecording.ts';
import { type Recording, recordingOf } from '../../library/outings/sameOuting.ts';
import { canonicalSportName, UNSPECIFIED } from '../../library/sports/sportNames.ts';
import { type ActivityRow, getActivity } from '../../library/store/activityStore.ts';
import { hasZone, startMsOf } from '../../library/store/activityUid.ts';
import { getDb } from '../../library/store/libraryDatabase.ts';
import { replaceRecording } from '../../library/store/replacement.ts';
import { phone } from '../../phone/phone.ts';
import { otherNameOf, otherNames, takenNames } from './sharedNames.ts';

/**
 * Older versions of the app send to a name whatever they have: the record there may be of one phone's recording, the track
 * of another one's. The times tell what goes together, and a phone that takes it over makes one whole recording of it.
 */

type Span = Pick<Recording, 'startMs' | 'endMs'>;

/** Of one recording, a file may lack the beginning or the end. */
const SAME_MS = 3000;

const isOther = (one: Span, other: Span): boolean =>
  Math.abs(one.startMs - other.startMs) > SAME_MS && Math.abs(one.endMs - other.endMs) > SAME_MS;

export interface WholeRecording {
  row: ActivityRow;
  gpx: string;
  fit?: Uint8Array;
}

/** Gives the activity these files and the figures that go with them. False where it is no longer there. */
export async function giveWhole({ row, gpx, fit }: WholeRecording): Promise<boolean> {
  if (!(await getActivity(row.id))) return false;
  const start_ms = row.start_ms || startMsOf(row.date);
  const figures = { ...row, start_ms, synced_at: phone().clock.now() };
  await replaceRecording(await getDb(), `${activityFileStem(row.id)}.gpx`, figures, {
    '.gpx': new TextEncoder().encode(gpx),
    '.fit': fit,
  });
  return true;
}

/** The activity as the track tells it, if that is of another recording than its figures are. */
export async function toldByTrack(row: ActivityRow, gpx: string): Promise<ActivityRow | null> {
  // A training log tells no instants.
  if (!hasZone(row.date) || !isOther(spanOf(gpx), recordingOf(row))) return null;
  const told = await asTold(row, gpx);
  return isOther(recordingOf(told), recordingOf(row)) ? told : null;
}

/** By its first and its last point; not numbers where it tells no times. */
const spanOf = (gpx: string): Span => ({
  startMs: Date.parse(textBetween(gpx, 'time', gpx.indexOf('<trkpt')) ?? ''),
  endMs: Date.parse(textBetween(gpx, 'time', gpx.lastIndexOf('<time>')) ?? ''),
});

async function asTold(row: ActivityRow, gpx: string): Promise<ActivityRow> {
  const told = await readTrack('extractGpxMetadata', gpx);
  return {
    ...row,
    date: told.date,
    start_ms: Date.parse(told.date),
    end_ms: told.endMs,
    duration_s: told.durationS,
    distance_m: told.distanceM,
    d_plus: told.dPlus,
    activity_type: canonicalSportName(told.activityType) || row.activity_type,
    energy_kcal: Math.round(told.energyKcal),
  };
}

/**
 * Whether the device's file goes with the activity and its track: "same" if it does, "lesser" if it is of another recording,
 * or else that recording, which tells more.
 */
export async function judgeFit(
  row: ActivityRow,
  fit: Uint8Array,
): Promise<'same' | 'lesser' | WholeRecording> {
  const file = hasZone(row.date) ? readFit(fit) : null;
  const here = recordingOf(row);
  if (!file || !isOther({ startMs: file.startMs, endMs: file.records.at(-1)!.time }, here)) return 'same';
  const gpx = parsedFitToGpx(file, file.sport ?? UNSPECIFIED);
  const whole = await asTold(row, gpx);
  const inFile = { ...recordingOf(whole), hasTrack: true, hasDeviceFile: true };
  return fullerFirst(inFile, { ...here, hasTrack: true, hasDeviceFile: false }) < 0
    ? { row: whole, gpx, fit }
    : 'lesser';
}

/** None for a file without a track. */
function readFit(bytes: Uint8Array): FitParseResult | null {
  try {
    return parseFit(bytes);
  } catch {
    return null;
  }
}

/** What the server doesn't have under any name yet is shared like a recording of this phone's own. */
export async function shareAnew({ row, gpx }: WholeRecording): Promise<void> {
  const uid = otherNameOf(row, new TextEncoder().encode(gpx));
  await otherNames.change((names) => ({ ...names, [row.id]: uid }));
  await takenNames.change(({ [row.id]: _, ...names }) => names);
}
