import { createQueue, shared } from '../../base/runs.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { smlPathForGpx } from '../files/activityFiles.ts';
import { type ListedRecording, transferGear } from '../gear/gearAttribution.ts';
import { arrange, type Outline } from '../outings/arrange.ts';
import { wasRidden } from '../outings/movement.ts';
import { LONGEST_OUTING_MS, type Recording, recordingOf, type Time } from '../outings/recording.ts';
import { isSameOuting } from '../outings/sameOuting.ts';
import { isSpecified } from '../sports/sportNames.ts';
import { type ActivityRow, getActivity, getRecordingsBegun, storing } from '../store/activityStore.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { readTrackByMinute } from './recordingFiles.ts';

/** A change to the library's recordings. Either all of it is stored or nothing. */
export interface Change {
  /** New and changed recordings, as complete rows. */
  rows?: readonly ActivityRow[];
  /** Ids of the recordings to delete. */
  gone?: readonly string[];
  /** More statements that belong to the change. */
  statements?: readonly SqlStatement[];
}

/** Counts the changes to the library's recordings, so that a screen can tell whether it is outdated. */
export const libraryChanges = perPhone(() => ({ count: 0 }));

/** Runs changes one after the other: two at once would leave duplicates, or undo a person's choice. */
export const inTurn = perPhone(createQueue);

/**
 * Stores a change together with its consequences: which recordings are listed, and what their gear is credited with.
 * `time` covers everything that changes. If `change` is a function, it is given the recordings from around that time.
 */
export const settle = (
  time: Time,
  change: Change | ((around: readonly ActivityRow[]) => Change) = {},
): Promise<void> =>
  inTurn()(async () => {
    const around = await getRecordingsAround(time);
    await settleNow(time, around, typeof change === 'function' ? change(around) : change);
  });

/** Empty for a recording without a time, which isn't compared with any other. */
export const getRecordingsAround = async ({ startMs, endMs }: Time): Promise<ActivityRow[]> =>
  Number.isNaN(startMs + endMs)
    ? []
    : getRecordingsBegun(startMs - LONGEST_OUTING_MS, endMs + LONGEST_OUTING_MS);

/** Does the work of `settle`, for callers that run in the queue already. Returns the rows as they were stored. */
export async function settleNow(
  time: Time,
  around: readonly ActivityRow[],
  { rows = [], gone = [], statements = [] }: Change,
): Promise<ActivityRow[]> {
  const changed = new Map(rows.map((row) => [row.id, row]));
  // An activity from another phone counts as new until its track is here.
  const known = new Set(around.flatMap(({ id, uid, gpx_path }) => (uid && !gpx_path ? [] : id)));
  const wasListed = idsInList(around);
  const isGone = new Set(gone);
  const isChanged = (id = '') => changed.has(id) || isGone.has(id);
  // If a recording has become shorter, those that it replaced in the list may be of another outing.
  const isAffected = ({ row: { id, beside }, startMs }: Timed) =>
    isChanged(id) || isChanged(beside) || (beside === id && startMs >= time.startMs && startMs <= time.endMs);

  const moved: SqlStatement[] = [];
  const listed: ListedRecording[] = [];
  const all = [...around.filter(({ id }) => !changed.has(id)), ...changed.values()];
  for (const group of groupsInTime(all)) {
    if (!group.some(isAffected)) continue;
    const isCompared = group.filter(({ isLogged }) => !isLogged).length > 1;
    const read = await Promise.all(group.map(({ row }) => readOutline(row, isCompared)));
    const outlines = new Map(read.map((outline) => [outline.id, outline]));
    const remaining = group.flatMap(({ row }) => (isGone.has(row.id) ? [] : row));
    const places = arrange(remaining.map(({ id }) => outlines.get(id)!));
    const replaced = group.flatMap(({ row: { id } }) =>
      wasListed.has(id) && places.get(id) !== '' ? outlines.get(id)! : [],
    );
    for (const before of remaining) {
      const beside = places.get(before.id)!;
      const row = { ...before, beside, activity_type: sportOf(outlines.get(before.id)!, places, read) };
      const isOtherSport = row.activity_type !== before.activity_type;
      if (changed.has(row.id)) changed.set(row.id, row);
      else if (beside !== before.beside || isOtherSport)
        moved.push({
          sql: 'UPDATE activities SET beside = ?, activity_type = ? WHERE id = ?',
          values: [beside, row.activity_type, row.id],
        });
      if (beside) continue;
      const insteadOf = replaced.filter((other) => isSameOuting(other, outlines.get(row.id)!));
      if (changed.has(row.id) || isOtherSport || !wasListed.has(row.id) || insteadOf.length)
        listed.push({
          row,
          predecessors: [outlines.get(row.id)!, ...insteadOf],
          isNew: !known.has(row.id),
        });
    }
  }
  await runTogether([
    ...gone.map((id) => ({ sql: 'DELETE FROM activities WHERE id = ?', values: [id] })),
    ...[...changed.values()].map(storing),
    ...moved,
    ...(await transferGear(listed)),
    ...statements,
  ]);
  libraryChanges().count++;
  return [...changed.values()];
}

/** A recording still counts as listed while it is compared again. */
function idsInList(rows: readonly ActivityRow[]): Set<string> {
  const isFirst = ({ id, beside }: ActivityRow) => !beside || beside === id;
  const first = new Set(rows.filter(isFirst).map(({ id }) => id));
  return new Set(rows.flatMap((row) => (isFirst(row) || !first.has(row.beside!) ? row.id : [])));
}

interface Timed extends Recording {
  row: ActivityRow;
}

/** Groups recordings that overlap in time, directly or through others. */
function groupsInTime(rows: readonly ActivityRow[]): Timed[][] {
  const all = rows.map((row): Timed => ({ ...recordingOf(row), row }));
  const groups = all.filter(({ startMs }) => Number.isNaN(startMs)).map((one) => [one]);
  let endMs = Number.NEGATIVE_INFINITY;
  for (const one of all.filter(({ startMs }) => startMs).sort((a, b) => a.startMs - b.startMs)) {
    if (one.startMs < endMs) groups.at(-1)!.push(one);
    else groups.push([one]);
    endMs = Math.max(endMs, one.endMs);
  }
  return groups;
}

const AT_ONCE = 100;

/**
 * Compares the recordings that were stored without `settle`, as earlier versions of the app did. Other changes can run
 * in between. Returns how many there were.
 */
export const settleRest = shared(async (): Promise<number> => {
  let count = 0;
  // Recordings without a time can't be compared.
  await run(
    "UPDATE activities SET beside = '' WHERE beside = id AND (date NOT GLOB '*T*' OR coalesce(start_ms, 0) = 0)",
  );
  for (;;) {
    const [rest] = await run<{ startMs: number; endMs: number; count: number }>(
      `SELECT min(start_ms) AS startMs, max(start_ms) AS endMs, count(*) AS count
        FROM (SELECT start_ms FROM activities WHERE beside = id ORDER BY start_ms LIMIT ?)`,
      [AT_ONCE],
    );
    if (!rest?.count) return count;
    await settle(rest);
    count += rest.count;
  }
});

/** What the rules need to know of a recording. Its track is read only if it is compared with others. */
export async function readOutline(row: ActivityRow, isCompared = true): Promise<Outline> {
  const { id, gpx_path, chosen_at = 0 } = row;
  const recording = recordingOf(row);
  const hasTrack = isCompared && !recording.isLogged && gpx_path !== '';
  const track = hasTrack ? await readTrackByMinute(row).catch(() => null) : null;
  return {
    ...recording,
    id,
    // Earlier versions stored only the duration, which may leave out the pauses.
    endMs: Math.max(recording.endMs, track?.times.at(-1) ?? 0),
    isChosen: chosen_at > 0,
    hasDeviceFile: hasTrack && (await smlPathForGpx(gpx_path)) !== gpx_path,
    track,
  };
}

/** The sport of a recording. Another recording of the same outing may name it more precisely. */
function sportOf(one: Outline, places: ReadonlyMap<string, string>, all: readonly Outline[]): string {
  const isKnown = (other: Outline) => isSpecified(other.sport) && !wasRidden(other);
  const known = isKnown(one) ? one : all.find((other) => places.get(other.id) === one.id && isKnown(other));
  return (known ?? one).sport;
}

/** Lists this recording of its outing instead of the current one, at the user's request. */
export const showInList = (id: string): Promise<void> => choose(id, -1);

/** Lists a recording as a separate outing, at the user's request. */
export const listSeparately = (id: string): Promise<void> => choose(id, 1);

/** `other`: 1 if the recording listed so far stays in the list, -1 if it is replaced. */
async function choose(id: string, other: 1 | -1): Promise<void> {
  const row = await getActivity(id);
  if (!row) return;
  await settle(recordingOf(row), (around) => {
    const now = Math.max(phone().clock.now(), Math.abs(lastChoice(around)) + 1);
    const beside = around.find((one) => one.id === id)?.beside;
    const both = around.filter((one) => one.id === id || one.id === beside);
    return { rows: both.map((one) => ({ ...one, chosen_at: one.id === id ? now : now * other })) };
  });
}

/** The last choice that a person made about any of these. */
export const lastChoice = (rows: readonly Pick<ActivityRow, 'chosen_at'>[]): number =>
  rows.reduce((last, { chosen_at = 0 }) => (Math.abs(chosen_at) > Math.abs(last) ? chosen_at : last), 0);
