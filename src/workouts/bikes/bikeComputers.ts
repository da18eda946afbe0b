import { either } from '../../base/language.ts';
import { firstBytes, firstLetters, shortName } from '../../base/letters.ts';
import { connectBryton } from '../../devices/bike/bryton/brytonUsb.ts';
import { LONGEST_SHOWN_NAME } from '../../devices/bike/bryton/workoutFile.ts';
import {
  losesTargets,
  marksOnBryton,
  removeWorkout,
  sendSchemaWorkout,
} from '../../devices/bike/bryton/workouts.ts';
import { LONGEST_NAME, losesTargetsOnMagene, sendWorkout } from '../../devices/bike/magene/workoutFile.ts';
import { isRide } from '../../library/sports/fitSports.ts';
import { isKnownSport, sportNameForIntervalsType } from '../../library/sports/sportNames.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import { today } from '../../phone/today.ts';
import type { WorkoutPlanEntry } from '../plan/planStore.ts';
import { isBikeComputer } from '../steps/deviceCaps.ts';

/** What the calendar has to know about each bike computer. */
export interface BikeComputer {
  id: 'bryton' | 'magene';
  /** Called before the first workout is sent. */
  connect(): Promise<unknown>;
  /**
   * Rejects unless the device has the workout afterwards. `onBegin` gets what identifies the file, before the file is
   * there.
   */
  send(workout: WorkoutSchema, onBegin: (file: SentFile) => Promise<unknown>): Promise<unknown>;
  /**
   * Returns false when the workout was already gone. Missing for a device on which workouts stay until another one of
   * the same name replaces them.
   */
  takeOff?(file: SentFile): Promise<boolean>;
  /**
   * Whether workouts of the same name get their date in front of it. Where nothing can be removed, those dates would
   * soon be wrong.
   */
  datesNames: boolean;
  /** What the device, and anything that reads its list, uses to tell names apart. */
  marksOf(name: string): string[];
  /** Shortens a name to what the device keeps, including the ending. */
  shortened(name: string, ending: string): string;
  losesTargets(workout: WorkoutSchema): boolean | Promise<boolean>;
  /** The targets that it takes, as text. */
  takes: string;
}

export interface SentFile {
  fileName?: string;
  timeCreated?: number;
}

/** Whether a workout is sent along with all others: only those planned from today on, without runs and swims. */
export function isPlannedFor(
  { id }: BikeComputer,
  { date, workout, device, sport }: WorkoutPlanEntry,
): boolean {
  const name = sportNameForIntervalsType(sport);
  const isFit = isBikeComputer(device) ? device === id : isRide(name) || !isKnownSport(name);
  return workout !== undefined && date >= today() && isFit;
}

export const bryton: BikeComputer = {
  id: 'bryton',
  connect: connectBryton,
  send: sendSchemaWorkout,
  takeOff: ({ fileName = '', timeCreated }) => removeWorkout({ fileName, timeCreated }),
  datesNames: true,
  marksOf: marksOnBryton,
  shortened: (name, ending) => shortName(name, LONGEST_SHOWN_NAME, firstLetters, ending),
  losesTargets,
  takes: either('one kind of target per workout', 'un type de cible par séance'),
};

export const magene = (address: string): BikeComputer => ({
  id: 'magene',
  connect: async () => {},
  async send(workout) {
    const { ok, error } = await sendWorkout(address, workout);
    if (!ok) throw new Error(error || either('send failed', 'échec de l’envoi'));
  },
  datesNames: false,
  marksOf: (name) => [firstBytes(name, LONGEST_NAME)],
  shortened: (name, ending) => shortName(name, LONGEST_NAME, firstBytes, ending),
  losesTargets: losesTargetsOnMagene,
  takes: either('power and cadence', 'la puissance et la cadence'),
});
