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

/** What the calendar has to know of each bike computer. */
export interface BikeComputer {
  id: 'bryton' | 'magene';
  /** Before the first workout. */
  connect(): Promise<unknown>;
  /** Rejects unless the device has it. `onBegin` hears by what it is found again, before it is there. */
  send(workout: WorkoutSchema, onBegin: (file: SentFile) => Promise<unknown>): Promise<unknown>;
  /** False when it wasn't there any more. None where workouts stay until another one of their name comes. */
  takeOff?(file: SentFile): Promise<boolean>;
  /** Whether the names of namesakes begin with their days. Where nothing can be taken off, they would soon lie. */
  datesNames: boolean;
  /** By what the device, and whoever reads its list, tells names apart. */
  marksOf(name: string): string[];
  /** As much of a name as the device keeps, with the ending. */
  shortened(name: string, ending: string): string;
  losesTargets(workout: WorkoutSchema): boolean | Promise<boolean>;
  /** Which targets it takes. */
  takes: string;
}

export interface SentFile {
  fileName?: string;
  timeCreated?: number;
}

/** Whether a workout goes there with all others: what is planned from today on, and no runs and swims. */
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
  takes: either('one kind for a whole workout', 'un seul genre par séance'),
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
