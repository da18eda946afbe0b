import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { phone } from '../../phone/phone.ts';
import { readTrackByMinute } from '../import/recordingFiles.ts';
import { recordingOf } from '../outings/recording.ts';
import type { TrackByMinute } from '../outings/trackComparison.ts';
import { type ActivityRow, getRecordingsBeside } from '../store/activityStore.ts';
import { deviceName } from './deviceName.ts';

/** Another recording of an activity's outing, which isn't listed itself. */
export interface OtherRecording extends ActivityRow {
  /** The name of the device or program that made it; "" if unknown. */
  recorder: string;
}

/** Leaves out copies in a training log that add nothing to the activity. */
export async function getOtherRecordings({
  id,
  distance_m,
}: Pick<ActivityRow, 'id' | 'distance_m'>): Promise<OtherRecording[]> {
  const isRepeated = (row: ActivityRow) =>
    recordingOf(row).isLogged && Math.abs(row.distance_m - distance_m) <= distance_m / 20;
  const others = (await getRecordingsBeside(id)).filter((row) => !isRepeated(row));
  return Promise.all(others.map(async (row) => ({ ...row, recorder: await recorderOf(row) })));
}

const HEAD_BYTES = 2000;

async function recorderOf({ device, gpx_path }: ActivityRow): Promise<string> {
  if (device || !gpx_path) return deviceName(device);
  const head = await phone()
    .files.readPart(gpx_path, HEAD_BYTES)
    .catch(() => new Uint8Array());
  const creator = /\screator\s*=\s*"([^"]*)"/.exec(new TextDecoder().decode(head))?.[1] ?? '';
  // In files that this app wrote, the device follows the app's name, if it was known.
  return /\bdravik\b/.test(creator) ? (/\((?!from )(.*)\)/.exec(creator)?.[1] ?? '') : creator;
}

/** "eTrex 32x", "2 others". */
export const recordersText = (others: readonly OtherRecording[]): string =>
  (others.length === 1 && others[0]!.recorder) ||
  (others.length === 1
    ? either('another device', 'un autre appareil')
    : counted(others.length, 'other|others', 'autre|autres'));

const sensorNames: Record<TrackByMinute['sensors'][number], string> = {
  heartRate: either('heart rate', 'fréquence cardiaque'),
  cadence: either('cadence', 'cadence'),
  power: either('power', 'puissance'),
};

/** What it measured besides the track. */
export const sensorsText = async (recording: ActivityRow): Promise<string> =>
  ((await readTrackByMinute(recording))?.sensors ?? []).map((sensor) => sensorNames[sensor]).join(', ');
