/*
 * Merges new moves into those a watch already has planned and writes the result back in one go.
 * The job finds the region, reads it, carries over the moves that aren't past with their days
 * recounted from the new base date, leaves out new moves that are already there, and builds a
 * header followed by the items. The write replaces the stored list, so reading must come first,
 * and unreadable data stops the job before the write.
 */
import { base64ToBytes, concat, le16, le32, sameBytes, u16 } from '../../base/bytes.ts';
import { DAY_MS } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { readRegion } from '../../devices/watch/connector.ts';
import { resolveRegion } from '../../devices/watch/memoryMap.ts';
import { type JobPhase, reportedJob } from '../../devices/watch/reportedJob.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import { inRegion, writeWhole } from '../../devices/watch/wholeWrites.ts';
import { NO_ROOM } from '../../devices/watch/writeOutcome.ts';
import { inWatchLetters, nameField } from '../../watchconfig/sportModes/region.ts';

/** Writes the region in which a watch keeps the moves planned for the coming days. */

export interface PlannedMove {
  /** Days after the base date. */
  dayOffset?: number;
  completed?: boolean;
  /** The watch's id of the sport. */
  activityId: number;
  moveId?: number;
  distance?: number;
  durationMinutes: number;
  /** 0 to 4 */
  intensity: number;
  name: string;
}

export interface BaseDate {
  year: number;
  /** 1 to 12 */
  month: number;
  /**
   * From 1 to 31, whatever the month.
   */
  day: number;
}

export type MovesProgress = JobPhase<'writing'> | { phase: 'done' };

const HEADER_SIGNATURE = Uint8Array.of(0x3c, 0x46, 0x50, 0x5a);
const MARKER = 0xffff;
const HEADER_SIZE = 12;
const NAME_SIZE = 24;
/**
 * 1 + 1 + 2 + 4 + 4 + 2 + 1 + 1 bytes of numbers, then the 24 bytes of the name.
 */
const ITEM_SIZE = 40;
/**
 * An item keeps its day in a single byte.
 */
const MOST_DAYS = 0xff;

/**
 * The field order and widths are the stored format, and `plannedFrom` relies on the day being the
 * first byte. Fields left out are written as zeros, so equal moves give equal bytes, which the
 * search for duplicates needs.
 */
export function buildTrainingItem(move: PlannedMove): Uint8Array {
  const { dayOffset = 0, completed = false, moveId = 0, distance = 0 } = move;
  return concat(
    [dayOffset, Number(completed), ...le16(move.activityId)],
    le32(moveId),
    le32(distance),
    [...le16(move.durationMinutes), move.intensity, 0],
    nameField(inWatchLetters(move.name), NAME_SIZE),
  );
}

export function buildTrainingProgram(items: readonly Uint8Array[], date: BaseDate): Uint8Array {
  const { year, month, day } = date;
  if (year < 2013 || year > 2099 || month < 1 || month > 12 || day < 1 || day > 31) {
    throw new Error(`training program base date out of the firmware's range: ${JSON.stringify(date)}`);
  }
  return concat(
    [...le16(year), month, day, ...HEADER_SIGNATURE, ...le16(items.length), ...le16(MARKER)],
    ...items,
  );
}

/**
 * Counting in UTC keeps the difference between two dates a whole number of days, with no hour lost
 * or gained to summer time.
 */
const utcMs = ({ year, month, day }: BaseDate) => Date.UTC(year, month - 1, day);

/**
 * Returns what a watch has planned from this day on, with the days counted from it. Throws when that can't be read,
 * which doesn't mean that nothing is planned.
 */
function plannedFrom(program: Uint8Array, date: BaseDate): Uint8Array[] {
  const header = program.subarray(0, HEADER_SIZE);
  // An empty program also counts as erased here, because `every` is true for no bytes. The length
  // check below still refuses it.
  const isErased = [0, 0xff].some((empty) => header.every((byte) => byte === empty));
  // Erased memory full of 0xff would otherwise give a count of 65535.
  const count = isErased ? 0 : u16(program, 8);
  const isWhole = program.length >= HEADER_SIZE + count * ITEM_SIZE;
  if (!isWhole || !(isErased || sameBytes(program.subarray(4, 8), HEADER_SIGNATURE))) {
    throw new Error(
      either(
        'The watch’s planned workouts could not be read, so nothing was written.',
        'Les séances prévues sur la montre n’ont pas pu être lues : rien n’a été écrit.',
      ),
    );
  }
  const before = { year: u16(program, 0), month: program[2]!, day: program[3]! };
  // Negative when the stored base date is earlier: from the 20th to the 21st it is -1, so a move
  // on day 1 becomes day 0 and one on day 0 is past. For erased memory the result is meaningless
  // but unused, as there are no items.
  const laterBy = (utcMs(before) - utcMs(date)) / DAY_MS;
  const items = Array.from({ length: count }, (_, i) => {
    const at = HEADER_SIZE + i * ITEM_SIZE;
    return program.subarray(at, at + ITEM_SIZE);
  }).filter(([day = 0]) => day + laterBy >= 0);
  // A new base date before the stored one raises the days. Day 250 with a base date 10 days
  // earlier would be 260, which a byte would store as 4, so the job stops instead.
  if (items.some(([day = 0]) => day + laterBy > MOST_DAYS)) throw new Error(NO_ROOM);
  return items.map(([day = 0, ...rest]) => Uint8Array.of(day + laterBy, ...rest));
}

/**
 * Adds moves to those that the watch has planned from this day on. Returns true once the watch returns everything
 * unchanged. Never rejects.
 */
export async function writePlannedMoves(
  moves: readonly PlannedMove[],
  date: BaseDate,
  report: (progress: MovesProgress) => void,
  serial = shownWatch(),
): Promise<boolean> {
  // Set as the job's last step, so a failure anywhere before it leaves the result false.
  let isWritten = false;
  await reportedJob(report, 'writing', either('Write failed', 'Échec de l’écriture'), async () => {
    await expectShownWatch(serial);
    const region = await resolveRegion('TrainingProgram');
    if (!region) {
      throw new Error(
        either(
          'This watch has no calendar for planned workouts.',
          'Cette montre n’a pas de calendrier pour les séances prévues.',
        ),
      );
    }
    const planned = plannedFrom(base64ToBytes(await readRegion(region.base, region.size)), date);
    // Compares whole items, after the stored days have been recounted. A move that differs in any
    // field, such as its name, is added beside the stored one.
    const added = moves
      .map(buildTrainingItem)
      .filter((item) => !planned.some((other) => sameBytes(other, item)));
    const program = buildTrainingProgram([...planned, ...added], date);
    await writeWhole([inRegion('TrainingProgram', region, program, region.size)]);
    report({ phase: 'done' });
    isWritten = true;
  });
  return isWritten;
}
