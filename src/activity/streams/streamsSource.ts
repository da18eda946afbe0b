/*
 * Supplies the activity screen with streams, zones and planned workouts. A recording is looked up
 * by id and file size in a small cache, then read from the phone or, for an imported activity,
 * downloaded and stored, and finally decoded in a worker. Streams report problems by rejecting
 * with a text to show, whereas zones fall back to the stored copy and plans to an empty list when
 * the service refuses.
 */
import { unpacked } from '../../base/gunzip.ts';
import { either } from '../../base/language.ts';
import { workerCalls } from '../../base/workerCalls.ts';
import { fitPathOf, writeFitFile } from '../../library/files/activityFiles.ts';
import { isFit } from '../../library/formats/fitRecords.ts';
import { forgetActivityMetrics } from '../../library/store/activityStore.ts';
import { type Answer, isRecord, records } from '../../phone/answers.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { json, preference } from '../../phone/preferences.ts';
import {
  askIntervals,
  refusalText,
  remoteActivityPath,
  unreadable,
  workoutsPath,
} from '../../services/intervalsClient.ts';
import { isImported } from '../../services/intervalsIds.ts';
import type { WorkoutDoc } from '../figures/guidedWorkouts.ts';
import type { ActivityStreams } from './activityStreams.ts';
import type { streamsFromFit } from './fitStreams.ts';

/** The zones that an athlete has set for certain sports in the training log. */
export interface ZoneGroup {
  types: string[] | null;
  ftp: number | null;
  /** Percent of the threshold power. */
  power_zones: number[] | null;
  power_zone_names: string[] | null;
  hr_zones: number[] | null;
  hr_zone_names: string[] | null;
  lthr: number | null;
  max_hr: number | null;
  threshold_pace: number | null;
  pace_zones: number[] | null;
  pace_zone_names: string[] | null;
}

/**
 * getPlanned lets through only workouts whose document has steps, so workout_doc is never empty in
 * its results.
 */
export interface PlannedWorkout {
  name: string | null;
  /** The service's sport type, such as "VirtualRide". */
  type: string | null;
  workout_doc: WorkoutDoc;
}

type ActivityFile = { id: string; gpx_path: string };

/** Runs in a worker, because a long recording would block the map while it is being drawn. */
const inWorker = workerCalls<{ streamsFromFit: typeof streamsFromFit }>(
  () => new Worker(new URL('./streamsWorker.ts', import.meta.url), { type: 'module' }),
  async () => ({ streamsFromFit: (await import('./fitStreams.ts')).streamsFromFit }),
);

/**
 * Keys join the id and the size in bytes. A hit returns the same object to every caller, so
 * changing it would change the cached copy.
 */
const decoded = perPhone(() => new Map<string, ActivityStreams>());
const MOST_DECODED = 12;

/** Returns null for an activity without a FIT file. Rejects with the message to show instead of the charts. */
export async function getStreams(activity: ActivityFile): Promise<ActivityStreams | null> {
  const path = await fitPathOf(activity);
  // A longer recording may have replaced an incomplete one.
  const keyOf = (size = 0) => `${activity.id} ${size}`;
  // The size from stat is enough to answer a known recording without reading the file.
  const known = path && decoded().get(keyOf((await phone().files.stat(path))?.size));
  if (known) return known;
  const bytes = path ? await phone().files.readBytes(path) : await fitOfLog(activity);
  if (!bytes) return null;
  // The length of the bytes read matches the size that stat gives for the same file, so the next
  // call finds this entry.
  const key = keyOf(bytes.length);
  // Whatever goes wrong while decoding, the user sees the one message about a damaged file.
  const streams = await inWorker('streamsFromFit', bytes).catch(() => {
    throw damaged();
  });
  decoded().set(key, streams);
  // A Map keeps insertion order, so the 13th entry pushes out the one decoded first, even if it
  // was used a moment ago.
  if (decoded().size > MOST_DECODED) decoded().delete(decoded().keys().next().value!);
  return streams;
}

const damaged = () =>
  new Error(
    either(
      'This activity’s FIT file is damaged, so there are no charts.',
      'Le fichier FIT de cette activité est endommagé : il n’y a donc pas de graphiques.',
    ),
  );

const fitOfLog = async ({ id }: ActivityFile) => (isImported({ id }) ? downloadFit(id) : null);

async function downloadFit(id: string): Promise<Uint8Array> {
  for (const file of ['file', 'fit-file']) {
    const response = await askIntervals(`${remoteActivityPath(id)}/${file}`);
    if (!response)
      throw new Error(
        either(
          'Connect intervals.icu in Settings to see this activity’s charts.',
          'Connectez intervals.icu dans Paramètres pour voir les graphiques de cette activité.',
        ),
      );
    // These answers concern the account or the service, so the second address isn't tried. Others,
    // such as 404, move on to it.
    if ([401, 403, 429].includes(response.status) || response.status >= 500) {
      throw new Error(refusalText(response.status, 'file'));
    }
    if (!response.ok) continue;
    // A web page sent with status 200 must be caught here; the isFit check would pass over it and
    // the error would claim that there is no FIT file.
    if (/^\s*<(!doctype )?html/i.test(await response.text())) throw unreadable();
    const bytes = await unpacked(await response.bytes());
    if (!isFit(bytes)) continue;
    await writeFitFile(id, bytes, true);
    // Figures saved before the file was known may differ from what it holds, so they are dropped
    // once it is stored.
    await forgetActivityMetrics(id);
    return bytes;
  }
  throw new Error(
    either(
      'intervals.icu has no FIT file for this activity, so there are no charts.',
      'intervals.icu n’a pas de fichier FIT pour cette activité : il n’y a donc pas de graphiques.',
    ),
  );
}

const storedZones = preference<ZoneGroup[] | null>('activity:zoneGroups', json(isZoneList), null);

function isZoneList(value: unknown): value is ZoneGroup[] {
  // Looks only at the outer shape; an empty list counts as stored zones too.
  return Array.isArray(value) && value.every(isRecord);
}

/** Returns the stored copy if there is one, and refreshes it for the next time. */
export async function getZoneGroups(refresh = false): Promise<ZoneGroup[]> {
  const stored = await storedZones.get();
  if (stored && !refresh) {
    // Not awaited, so the caller gets the stored copy without delay and a failure stays silent.
    // Passing true keeps this call from coming back here.
    getZoneGroups(true).catch(() => {});
    return stored;
  }
  const response = await askIntervals('/athlete/{me}/sport-settings');
  if (!response?.ok) return stored ?? [];
  const answer = await response.json();
  // Anything but a list says nothing about the athlete's zones.
  if (!Array.isArray(answer)) return stored ?? [];
  const groups = records(answer).map(zoneGroup);
  await storedZones.keep(groups);
  return groups;
}

function zoneGroup(group: Answer): ZoneGroup {
  const list = <T>(name: string) => (Array.isArray(group[name]) ? (group[name] as T[]) : null);
  const number = (name: string) => (typeof group[name] === 'number' ? group[name] : null);
  return {
    types: list('types'),
    ftp: number('ftp'),
    power_zones: list('power_zones'),
    power_zone_names: list('power_zone_names'),
    hr_zones: list('hr_zones'),
    hr_zone_names: list('hr_zone_names'),
    lthr: number('lthr'),
    max_hr: number('max_hr'),
    threshold_pace: number('threshold_pace'),
    pace_zones: list('pace_zones'),
    pace_zone_names: list('pace_zone_names'),
  };
}

/** The workouts planned for a day, "YYYY-MM-DD". */
export async function getPlanned(date: string): Promise<PlannedWorkout[]> {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(date)) return [];
  const response = await askIntervals(`${workoutsPath(date, date)}&resolve=true`);
  if (!response?.ok) return [];
  return records(await response.json()).flatMap(({ name, type, workout_doc }) => {
    // An empty array makes flatMap drop the entry, such as a note without steps.
    if (!isRecord(workout_doc) || !records(workout_doc.steps).length) return [];
    return [
      {
        name: typeof name === 'string' ? name : null,
        type: typeof type === 'string' ? type : null,
        workout_doc: workout_doc as WorkoutDoc,
      },
    ];
  });
}
