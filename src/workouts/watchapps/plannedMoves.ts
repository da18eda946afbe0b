import { concat, le16, le32 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { resolveRegion } from '../../devices/watch/memoryMap.ts';
import { replaceRegion } from '../../devices/watch/replaceRegion.ts';
import { type JobPhase, reportedJob } from '../../devices/watch/reportedJob.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import { inWatchLetters } from '../../watchconfig/sportModes/region.ts';
import { encodeIso } from './appsRegion.ts';

/** The region in which a watch keeps the moves planned for the coming days. */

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
  day: number;
}

export type MovesProgress = JobPhase<'writing'> | { phase: 'done' };

const HEADER_SIGNATURE = [0x3c, 0x46, 0x50, 0x5a] as const;
const MARKER = 0xffff;
const NAME_LENGTH = 23;

export function buildTrainingItem(move: PlannedMove): Uint8Array {
  const { dayOffset = 0, completed = false, moveId = 0, distance = 0 } = move;
  const name = new Uint8Array(NAME_LENGTH + 1);
  name.set(encodeIso(inWatchLetters(move.name), NAME_LENGTH));
  return concat(
    [dayOffset, Number(completed), ...le16(move.activityId)],
    le32(moveId),
    le32(distance),
    [...le16(move.durationMinutes), move.intensity, 0],
    name,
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

/** In place of the moves that were planned before. True once the watch gives them back; never rejects. */
export async function writePlannedMoves(
  moves: readonly PlannedMove[],
  date: BaseDate,
  report: (progress: MovesProgress) => void,
  serial = shownWatch(),
): Promise<boolean> {
  let isWritten = false;
  await reportedJob(report, 'writing', either('Write failed', 'Échec de l’écriture'), async () => {
    await expectShownWatch(serial);
    const region = await resolveRegion('TrainingProgram');
    if (!region) {
      throw new Error(
        either(
          'This watch has no calendar of planned workouts.',
          'Cette montre n’a pas de calendrier de séances prévues.',
        ),
      );
    }
    const program = buildTrainingProgram(moves.map(buildTrainingItem), date);
    await replaceRegion('TrainingProgram', region, program);
    report({ phase: 'done' });
    isWritten = true;
  });
  return isWritten;
}
