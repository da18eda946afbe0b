import { dropImportedTwins } from '../../library/import/importedTwins.ts';
import { canonicalSportName } from '../../library/sports/sportNames.ts';
import {
  type ActivityRow,
  markActivitiesSynced,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import { hasZone } from '../../library/store/activityUid.ts';
import { type Answer, numberOr0 } from '../../phone/answers.ts';
import { readRecord, type ToldRecording } from './activityRecord.ts';
import { readClaims } from './claimedNames.ts';
import { readLibraryByName } from './libraryByName.ts';
import { takenNames } from './sharedNames.ts';
import { type ToldContent, tellsMore } from './tellsMore.ts';

/** A fuller recording, to take the place of a copy with all that belongs to it. */
export interface Replacement extends ToldRecording {
  local: ActivityRow;
  /** What the copy has. */
  here: ToldContent;
}

interface Taken {
  /** Ids of the activities written. */
  ids: readonly string[];
  /** Uids, by the ids of their activities, of which the server has a track and this phone none. */
  wantedTracks: Readonly<Record<string, string>>;
  /** The same of the files that devices gave, whether this phone has them or not; "" where the server has none. */
  fits: Readonly<Record<string, string>>;
  replacements: readonly Replacement[];
}

/** Writes the server's activities into the library, still without their files. */
export async function takeRecords(
  incoming: readonly Answer[],
  tombstones: ReadonlySet<string>,
): Promise<Taken> {
  if (!incoming.length) return { ids: [], wantedTracks: {}, fits: {}, replacements: [] };
  // What came from a training log by way of another phone goes when the watch has told of it here as well.
  await dropImportedTwins();
  const library = await readLibraryByName();
  const claims = await readClaims(library.byUid);
  const names: Record<string, string> = {};
  const taken = new Map<string, ActivityRow>();
  const older: Older[] = [];
  /** By the ids of the activities: what of the server's files goes with them. */
  const wanted = new Map<string, { told: ToldRecording; hasTrack: boolean }>();
  const replacements = new Map<string, Replacement>();

  const takeNew = (told: ToldRecording) => {
    library.add(told);
    const { uid, row } = told;
    names[row.id] = uid;
    taken.set(row.id, row);
    wanted.set(row.id, { told, hasTrack: false });
  };

  const meet = (local: ActivityRow, isNamesake: boolean, told: ToldRecording) => {
    const { uid, row, content, record } = told;
    const copy = library.copies.get(local.id);
    if (copy && copy.uid !== uid && content.hasTrack && tellsMore(content, copy.content)) {
      const before = replacements.get(local.id);
      if (!before || tellsMore(content, before.content))
        replacements.set(local.id, { ...told, local, here: copy.content });
      return;
    }
    // A recording of this phone's own keeps its figures with its track.
    const hasOwnTrack = !copy && local.gpx_path !== '';
    const isSame = hasOwnTrack ? claims.isOurs(told) : isNamesake && (!copy || copy.uid === uid);
    // What a training log tells is of the same recording. A device's own, without a GPS, is not.
    if (isSame || (!copy && !hasOwnTrack && !hasZone(local.date))) {
      const before = wanted.get(local.id)?.told;
      if (!before || before.uid === uid || tellsMore(content, before.content))
        wanted.set(local.id, { told, hasTrack: local.gpx_path !== '' });
    }
    const isNewer = isSame && numberOr0(record.updated_at) > local.updated_at;
    if (isNewer && !hasOwnTrack) taken.set(local.id, updated(local, row));
    else older.push({ local, remote: row, isNewer });
  };

  for (const record of incoming) {
    const told = readRecord(record);
    if (!told || tombstones.has(told.uid)) continue;
    claims.note(told);
    const { local, isNamesake } = library.find(told);
    if (local) meet(local, isNamesake, told);
    else if (!library.isDeleted(told.row)) takeNew(told);
  }
  if (Object.keys(names).length) {
    // Of what is no longer here, the name is free for a recording of this phone's own.
    await takenNames.change((before) =>
      Object.fromEntries(Object.entries({ ...before, ...names }).filter(([id]) => library.has(id))),
    );
  }
  await claims.keep();
  // At once after the library was read: what the user changes from here on stays.
  await markActivitiesSynced([...taken.values()]);
  for (const one of older) if (!taken.has(one.local.id)) await refresh(one);

  const files = [...wanted].map(([id, { told, hasTrack }]) => ({ id, hasTrack, ...told }));
  const withoutTrack = files.filter(({ hasTrack, content }) => content.hasTrack && !hasTrack);
  return {
    ids: [...taken.keys()],
    wantedTracks: Object.fromEntries(withoutTrack.map(({ id, uid }) => [id, uid])),
    fits: Object.fromEntries(files.map(({ id, uid, content }) => [id, content.hasDeviceFile ? uid : ''])),
    replacements: [...replacements.values()],
  };
}

/** The same activity as another phone tells it now. */
const updated = (local: ActivityRow, remote: ActivityRow): ActivityRow => ({
  ...remote,
  id: local.id,
  gpx_path: local.gpx_path,
  // An older version of the app tells only the time on the wall, of whatever zone.
  start_ms: remote.date === local.date ? local.start_ms : remote.start_ms,
  end_ms: remote.end_ms ?? local.end_ms,
});

interface Older {
  local: ActivityRow;
  remote: ActivityRow;
  /** Of a recording whose own figures stay with its files. */
  isNewer: boolean;
}

/** What such a record still gives: an energy that was missing, the settled writing of the sport, or another sport. */
async function refresh({ local, remote, isNewer }: Older): Promise<void> {
  const { activity_type: sport, energy_kcal: energy = 0, updated_at } = remote;
  const patch: Parameters<typeof updateImportedActivity>[1] = {};
  if (energy > 0 && !local.energy_kcal) patch.energy_kcal = energy;
  const isOtherWriting = sport === canonicalSportName(local.activity_type);
  if (sport && sport !== local.activity_type && (isNewer || isOtherWriting)) patch.activity_type = sport;
  if (isNewer) patch.updated_at = updated_at;
  if (Object.keys(patch).length) await updateImportedActivity(local.id, patch);
}
