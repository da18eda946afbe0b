import { fileStem } from '../../../base/fileNames.ts';
import { plainLatin } from '../../../base/letters.ts';
import type { WorkoutSchema } from '../../../library/workouts/workoutSchema.ts';
import { isFitName, listFolder, readFile, removeFile, writeFile } from './brytonUsb.ts';
import { readProfile } from './profileFile.ts';
import { schemaToBryton } from './schemaToBryton.ts';
import { type BrytonWorkout, decodeBrytonWorkout, encodeBrytonWorkout, shownName } from './workoutFile.ts';

/** The workouts that the Aero 60 offers for a ride. */

const FOLDER = 'System/Plan/Cycling';
const LONGEST_NAME = 40;

/** Workouts whose names come down to the same text replace one another. */
function fileNameFor(name: string): string {
  const clean = plainLatin(name)
    .replace(/(\d)\/(?=\d)/g, '$1-')
    .normalize('NFD')
    .replace(/[^A-Za-z0-9 _-]/g, '')
    .trim();
  return `${fileStem(clean.slice(0, LONGEST_NAME)) || 'Workout'}.fit`;
}

/** By what the device tells workouts apart: what it shows of a name, and the file. */
export const marksOnBryton = (name: string): string[] => [
  shownName(name),
  `file ${fileNameFor(name).toLowerCase()}`,
];

export const listWorkouts = (): Promise<string[]> =>
  listFolder(FOLDER).then(
    (names) => names.filter(isFitName),
    () => [],
  );

export const readWorkout = async (fileName: string): Promise<BrytonWorkout> =>
  decodeBrytonWorkout(await readFile(`${FOLDER}/${fileName}`));

/** Answers the name of its file. */
async function sendNativeWorkout(workout: BrytonWorkout): Promise<string> {
  const fileName = fileNameFor(workout.name);
  await writeFile(`${FOLDER}/${fileName}`, encodeBrytonWorkout(workout));
  return fileName;
}

/** Puts a planned workout on the device, with its targets in percent of the limits that the device knows. */
export const sendSchemaWorkout = async (schema: WorkoutSchema): Promise<string> =>
  sendNativeWorkout(schemaToBryton(schema, await readProfile()));

/** Takes a workout off again. False when it had gone, or another one stands under its name by now. */
export async function removeWorkout(fileName: string, timeCreated: number | undefined): Promise<boolean> {
  const held = await listWorkouts();
  const workout = held.includes(fileName) && (await readWorkout(fileName).catch(() => null));
  if (!workout || workout.timeCreated !== timeCreated) return false;
  await removeFile(`${FOLDER}/${fileName}`);
  return true;
}
