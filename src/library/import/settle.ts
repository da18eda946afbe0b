import { createQueue, shared } from '../../base/runs.ts';
import type { SqlStatement } from '../../phone/database.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { smlPathForGpx } from '../files/activityFiles.ts';
import { type ComesToList, passOnGear } from '../gear/gearAttribution.ts';
import { arrange, isSameOuting, type Outline, wasRidden } from '../outings/arrange.ts';
import { LONGEST_OUTING_MS, type Recording, recordingOf, type Time } from '../outings/recording.ts';
import { isSpecified } from '../sports/sportNames.ts';
import { type ActivityRow, getActivity, getRecordingsBegun, storing } from '../store/activityStore.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { readTold } from './recordingFiles.ts';

/** What becomes of the library's recordings, all of it or nothing. */
export interface Change {
  /** New ones, and those that tell something else now: each row whole. */
  rows?: readonly ActivityRow[];
  /** Ids of those that go. */
  gone?: readonly string[];
  /** What else belongs to it. */
  statements?: readonly SqlStatement[];
}

/** One change after the other: two at once would leave doubles, or undo a person's choice. */
export const inTurn = perPhone(createQueue);

/**
 * Stores a change together with what follows from it: which recordings stand in the list, and what their gear has done.
 * `time` covers all that changes. A function is given the recordings that are there at about that time.
 */
export const settle = (
  time: Time,
  change: Change | ((around: readonly ActivityRow[]) => Change) = {},
): Promise<void> =>
  inTurn()(async () => {
    const around = await getRecordingsAround(time);
    await settleNow(time, around, typeof change === 'function' ? change(around) : change);
  });

/** None for a recording without a time: it stands alone. */
export const getRecordingsAround = async ({ startMs, endMs }: Time): Promise<ActivityRow[]> =>
  Number.isNaN(startMs + endMs)
    ? []
    : getRecordingsBegun(startMs - LONGEST_OUTING_MS, endMs + LONGEST_OUTING_MS);

/** For whoever has the turn already. Tells the rows as they were stored. */
export async function settleNow(
  time: Time,
  around: readonly ActivityRow[],
  { rows = [], gone = [], statements = [] }: Change,
): Promise<ActivityRow[]> {
  const news = new Map(rows.map((row) => [row.id, row]));
  // What another phone told waits for its track.
  const wasThere = new Set(around.flatMap(({ id, uid, gpx_path }) => (uid && !gpx_path ? [] : id)));
  const wasListed = idsInList(around);
  const isGone = new Set(gone);
  const isChanged = (id = '') => news.has(id) || isGone.has(id);
  // What stands beside one that is shorter now may have been another outing.
  const isNews = ({ row: { id, beside }, startMs }: Timed) =>
    isChanged(id) || isChanged(beside) || (beside === id && startMs >= time.startMs && startMs <= time.endMs);

  const moved: SqlStatement[] = [];
  const comes: ComesToList[] = [];
  const all = [...around.filter(({ id }) => !news.has(id)), ...news.values()];
  for (const group of groupsInTime(all)) {
    if (!group.some(isNews)) continue;
    const isCompared = group.filter(({ isLogged }) => !isLogged).length > 1;
    const read = await Promise.all(group.map(({ row }) => readOutline(row, isCompared)));
    const outlines = new Map(read.map((outline) => [outline.id, outline]));
    const stay = group.flatMap(({ row }) => (isGone.has(row.id) ? [] : row));
    const places = arrange(stay.map(({ id }) => outlines.get(id)!));
    const gaveWay = group.flatMap(({ row: { id } }) =>
      wasListed.has(id) && places.get(id) !== '' ? outlines.get(id)! : [],
    );
    for (const before of stay) {
      const beside = places.get(before.id)!;
      const row = { ...before, beside, activity_type: sportOf(outlines.get(before.id)!, places, read) };
      const isOtherSport = row.activity_type !== before.activity_type;
      if (news.has(row.id)) news.set(row.id, row);
      else if (beside !== before.beside || isOtherSport)
        moved.push({
          sql: 'UPDATE activities SET beside = ?, activity_type = ? WHERE id = ?',
          values: [beside, row.activity_type, row.id],
        });
      if (beside) continue;
      const insteadOf = gaveWay.filter((other) => isSameOuting(other, outlines.get(row.id)!));
      if (news.has(row.id) || isOtherSport || !wasListed.has(row.id) || insteadOf.length)
        comes.push({
          row,
          knownAs: [outlines.get(row.id)!, ...insteadOf],
          isNew: !wasThere.has(row.id),
        });
    }
  }
  await runTogether([
    ...gone.map((id) => ({ sql: 'DELETE FROM activities WHERE id = ?', values: [id] })),
    ...[...news.values()].map(storing),
    ...moved,
    ...(await passOnGear(comes)),
    ...statements,
  ]);
  return [...news.values()];
}

/** One that is compared anew still stands before those beside it. */
function idsInList(rows: readonly ActivityRow[]): Set<string> {
  const isFirst = ({ id, beside }: ActivityRow) => !beside || beside === id;
  const first = new Set(rows.filter(isFirst).map(({ id }) => id));
  return new Set(rows.flatMap((row) => (isFirst(row) || !first.has(row.beside!) ? row.id : [])));
}

interface Timed extends Recording {
  row: ActivityRow;
}

/** Those that were recorded at the same time, or are linked by others that were. */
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
 * Compares those that were stored past `settle`, as by earlier versions of the app. Whatever else comes meanwhile has its turn
 * in between. Tells how many there were.
 */
export const settleRest = shared(async (): Promise<number> => {
  let count = 0;
  // Without a time, nothing can be compared.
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

/** As the rules see a recording. Its track is read where others are to be compared with it. */
export async function readOutline(row: ActivityRow, isCompared = true): Promise<Outline> {
  const { id, gpx_path, chosen_at = 0 } = row;
  const recording = recordingOf(row);
  const hasTrack = isCompared && !recording.isLogged && gpx_path !== '';
  const track = hasTrack ? await readTold(row).catch(() => null) : null;
  return {
    ...recording,
    id,
    // Earlier versions stored the duration alone, which may leave the pauses out.
    endMs: Math.max(recording.endMs, track?.times.at(-1) ?? 0),
    isChosen: chosen_at > 0,
    hasDeviceFile: hasTrack && (await smlPathForGpx(gpx_path)) !== gpx_path,
    track,
  };
}

/** One beside it may know the sport better. */
function sportOf(one: Outline, places: ReadonlyMap<string, string>, all: readonly Outline[]): string {
  const isKnown = (other: Outline) => isSpecified(other.sport) && !wasRidden(other);
  const known = isKnown(one) ? one : all.find((other) => places.get(other.id) === one.id && isKnown(other));
  return (known ?? one).sport;
}

/** A person wants this recording of its outing in the list, in place of the one there. */
export const showInList = (id: string): Promise<void> => choose(id, -1);

/** A person says that it was another outing than the one it stands beside. */
export const standAlone = (id: string): Promise<void> => choose(id, 1);

/** `other`: what is said of the one that it stands beside. */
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

/** The last that a person said of any of these. */
export const lastChoice = (rows: readonly Pick<ActivityRow, 'chosen_at'>[]): number =>
  rows.reduce((last, { chosen_at = 0 }) => (Math.abs(chosen_at) > Math.abs(last) ? chosen_at : last), 0);
