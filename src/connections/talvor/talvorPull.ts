import { dropImportedTwins } from '../../library/import/importedTwins.ts';
import { deletedOutings } from '../../library/outings/deletedOutings.ts';
import { recordingsByDay } from '../../library/outings/recordingsByDay.ts';
import { recordingOf } from '../../library/outings/sameOuting.ts';
import { canonicalSportName, isJunkActivity } from '../../library/sports/sportNames.ts';
import {
  type ActivityRow,
  getAllActivities,
  markActivitiesSynced,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import { activityIdAt, hasZone, talvorUid } from '../../library/store/activityUid.ts';
import { getDeletedIds, getDeletedOutings, idOnServer } from '../../library/store/deletedActivities.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { namesStart } from './talvorDeletions.ts';

async function readLibrary() {
  const [rows, ids, outings] = await Promise.all([getAllActivities(), getDeletedIds(), getDeletedOutings()]);
  const deletedIds = new Set(ids);
  const deleted = deletedOutings(outings);
  return {
    byId: new Map(rows.map((row) => [row.id, row])),
    byUid: new Map(rows.map((row) => [talvorUid(row.device, row.date), row])),
    recordings: recordingsByDay(rows.map(withRecording)),
    isDeleted: (row: ActivityRow) =>
      deletedIds.has(row.id) ||
      deletedIds.has(idOnServer(row)) ||
      deleted.find(recordingOf(row)) !== undefined,
  };
}

type Library = Awaited<ReturnType<typeof readLibrary>>;

const withRecording = (row: ActivityRow) => ({ ...recordingOf(row), id: row.id });

interface Taken {
  /** Ids of the activities written. */
  ids: readonly string[];
  /** Uids, by the ids of their activities, of which the server has a track and this phone none. */
  wantedTracks: Readonly<Record<string, string>>;
  /** The same of the files that devices gave, whether this phone has them or not; "" where the server has none. */
  fits: Readonly<Record<string, string>>;
}

/** Writes the server's activities into the library, still without their tracks. */
export async function takeRecords(
  incoming: readonly Answer[],
  tombstones: ReadonlySet<string>,
): Promise<Taken> {
  if (!incoming.length) return { ids: [], wantedTracks: {}, fits: {} };
  // What came from a training log by way of another phone goes when the watch has told of it here as well.
  await dropImportedTwins();
  const library = await readLibrary();
  const taken = new Map<string, ActivityRow>();
  const older: { local: ActivityRow; remote: ActivityRow }[] = [];
  const wantedTracks: Record<string, string> = {};
  const fits: Record<string, string> = {};
  for (const record of incoming) {
    const remote = readRecord(record);
    if (!remote) continue;
    const { uid, row } = remote;
    if (tombstones.has(uid)) continue;
    // A watch's own row has no device name, and so another uid than the same activity of other phones.
    const own = namesakeOf(library, uid, row);
    const local = own ?? library.byId.get(library.recordings.find(recordingOf(row))?.id ?? '');
    if (!local && library.isDeleted(row)) continue;
    // Wall clocks and UTC can name two activities alike.
    while (!local && library.byId.has(row.id)) row.id += '_';
    if (local) {
      row.id = local.id;
      row.gpx_path = local.gpx_path;
      // An older version of the app tells only the time on the wall, of whatever zone.
      if (row.date === local.date) row.start_ms = local.start_ms;
      row.end_ms ??= local.end_ms;
    }
    if (!row.gpx_path && record.has_track === true) wantedTracks[row.id] = uid;
    // That of another device doesn't go with the track that is here.
    if (own || !local?.gpx_path) fits[row.id] = record.has_fit === true ? uid : '';
    if (local && (!own || local.updated_at >= numberOr0(record.updated_at))) {
      older.push({ local, remote: row });
      continue;
    }
    if (!local) library.recordings.add(withRecording(row));
    library.byId.set(row.id, row);
    library.byUid.set(uid, row);
    taken.set(row.id, row);
  }
  // At once after the library was read: what the user changes from here on stays.
  await markActivitiesSynced([...taken.values()]);
  for (const { local, remote } of older) if (!taken.has(local.id)) await refresh(local, remote);
  return { ids: [...taken.keys()], wantedTracks, fits };
}

/** The activity that the library has under the record's name, unless it is another recording that began in that minute. */
function namesakeOf({ byUid, byId }: Library, uid: string, row: ActivityRow): ActivityRow | undefined {
  const namesake = byUid.get(uid) ?? byId.get(row.id);
  const apartMs =
    namesake && hasZone(row.date) ? recordingOf(namesake).startMs - recordingOf(row).startMs : 0;
  return Math.abs(apartMs) < 1000 ? namesake : undefined;
}

/** The activity that a record tells of; none when it names no minute or is only a false start. */
function readRecord(record: Answer): { uid: string; row: ActivityRow } | null {
  const told = firstText(record.start_time);
  // The training log's time on the wall, with its zone behind it.
  const startMs = /[+-]\d\d:\d\d$/.test(told) ? Date.parse(told) : undefined;
  const date = startMs ? told.slice(0, 19) : told;
  const device = firstText(record.device);
  const uid = firstText(record.uid) || talvorUid(device, date);
  const duration_s = numberOr0(record.duration_s);
  const distance_m = numberOr0(record.distance_m);
  if (!date || !namesStart(uid) || isJunkActivity(duration_s, distance_m)) return null;
  const now = phone().clock.now();
  const row = {
    id: idFromDate(date, uid),
    synced_at: now,
    gpx_path: '',
    date,
    duration_s,
    distance_m,
    d_plus: numberOr0(record.ascent_m),
    activity_type: canonicalSportName(firstText(record.activity_type, record.name)),
    device,
    energy_kcal: Math.round(numberOr0(record.energy_kcal)),
    updated_at: numberOr0(record.updated_at) || now,
    start_ms: startMs,
    end_ms: numberOr0(record.end_ms) || (startMs && startMs + duration_s * 1000),
  };
  return { uid, row };
}

/** What an older record still gives: an energy that was missing, and the settled writing of the sport. */
async function refresh(local: ActivityRow, remote: ActivityRow): Promise<void> {
  const { activity_type: sport, energy_kcal: energy = 0 } = remote;
  const patch: Parameters<typeof updateImportedActivity>[1] = {};
  if (energy > 0 && !local.energy_kcal) patch.energy_kcal = energy;
  const isOtherWriting = sport !== local.activity_type && sport === canonicalSportName(local.activity_type);
  if (sport && isOtherWriting) patch.activity_type = sport;
  if (Object.keys(patch).length) await updateImportedActivity(local.id, patch);
}

/** The id that a watch gives to an activity of that start. */
const idFromDate = (startTime: string, uid: string): string =>
  activityIdAt(startTime) || `talvor_${uid.replace(/[^A-Za-z0-9]/g, '_')}`;
