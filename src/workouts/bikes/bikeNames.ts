import { fmtDate } from '../../base/dates.ts';
import { byDate, type WorkoutPlan, type WorkoutPlanEntry } from '../plan/planStore.ts';
import type { BikeComputer } from './bikeComputers.ts';

const nameOf = ({ workout, workoutName }: WorkoutPlanEntry): string => workout?.name || workoutName;

/**
 * Returns a unique name for each workout, by its uid, because on a bike computer a workout replaces another of the same
 * name. A weekly "Tempo" gets its date in front, as in "18/06 Tempo", or a number from the second one on.
 */
export function namesOn(
  { datesNames, marksOf, shortened }: Pick<BikeComputer, 'datesNames' | 'marksOf' | 'shortened'>,
  entries: WorkoutPlan,
): Map<string, string> {
  const clash = (name: string, other: string) => marksOf(name).some((mark) => marksOf(other).includes(mark));
  const names = new Map<string, string>();
  for (const entry of entries.toSorted(byDate)) {
    const plain = nameOf(entry);
    const hasTwin = entries.some((other) => other.uid !== entry.uid && clash(nameOf(other), plain));
    const name = datesNames && hasTwin ? `${fmtDate(entry.date).slice(0, 'dd/mm'.length)} ${plain}` : plain;
    const taken = [...names.values()];
    let own = name;
    for (let copy = 2; taken.some((other) => clash(other, own)); copy++) own = shortened(name, ` ${copy}`);
    names.set(entry.uid, own);
  }
  return names;
}
