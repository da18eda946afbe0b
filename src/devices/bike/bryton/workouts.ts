import { fileStem } from '../../../base/fileNames.ts';
import { plainLatin } from '../../../base/letters.ts';
import type { WorkoutSchema } from '../../../library/workouts/workoutSchema.ts';
import { isFitName, listFolder, readFile, removeFile, writeFile } from './brytonUsb.ts';
import { readProfile } from './profileFile.ts';
import { losesTargetsOnBryton, schemaToBryton } from './schemaToBryton.ts';
import { type BrytonWorkout, decodeBrytonWorkout, encodeBrytonWorkout, shownName } from './workoutFile.ts';

/** The workouts that the Aero 60 offers for a ride. */

const FOLDER = 'System/Plan/Cycling';
const LONGEST_NAME = 40;

/** Workouts with the same file name replace one another. */
function fileNameFor(name: string): string {
  const clean = plainLatin(name)
    .replace(/(\d)\/(?=\d)/g, '$1-')
    .normalize('NFD')
    .replace(/[^A-Za-z0-9 _-]/g, '')
    .trim();
  return `${fileStem(clean.slice(0, LONGEST_NAME)) || 'Workout'}.fit`;
}

/** What distinguishes workouts on the device: the part of the name that it shows, and the file. */
export const marksOnBryton = (name: string): string[] => [
  shownName(name),
  `file ${fileNameFor(name).toLowerCase()}`,
];

/** Nothing in the app calls this yet. */
export const listWorkouts = (): Promise<string[]> =>
  listFolder(FOLDER).then(
    (names) => names.filter(isFitName),
    () => [],
  );

export const readWorkout = async (fileName: string): Promise<BrytonWorkout> =>
  decodeBrytonWorkout(await readFile(`${FOLDER}/${fileName}`));

export interface BrytonWorkoutFile {
  fileName: string;
  /** Distinguishes the workout from a later one in the same file. */
  timeCreated?: number;
}

type OnBegin = (file: BrytonWorkoutFile) => Promise<unknown>;

/** Returns the name of the file. Once `onBegin` is called, the device may have the workout even if this fails. */
async function sendNativeWorkout(workout: BrytonWorkout, onBegin?: OnBegin): Promise<string> {
  const bytes = encodeBrytonWorkout(workout);
  const fileName = fileNameFor(workout.name);
  await onBegin?.({ fileName, timeCreated: createdIn(bytes) });
  await writeFile(`${FOLDER}/${fileName}`, bytes);
  return fileName;
}

/** Sends a planned workout to the device, with its targets in percent of the limits on the device. */
export const sendSchemaWorkout = async (schema: WorkoutSchema, onBegin?: OnBegin): Promise<string> =>
  sendNativeWorkout(schemaToBryton(schema, await readProfile()), onBegin);

/** Whether the workout loses some of its targets on the device. */
export const losesTargets = async (schema: WorkoutSchema): Promise<boolean> =>
  losesTargetsOnBryton(schema, await readProfile());

/** Removes a workout. Returns false if it was already gone, or another one has its file name by now. */
export async function removeWorkout({ fileName, timeCreated }: BrytonWorkoutFile): Promise<boolean> {
  const path = `${FOLDER}/${fileName}`;
  if (!(await listFolder(FOLDER)).includes(fileName)) return false;
  if (createdIn(await readFile(path)) !== timeCreated) return false;
  await removeFile(path);
  return true;
}

/** NaN for a file that isn't a workout. */
function createdIn(bytes: Uint8Array): number | undefined {
  try {
    return decodeBrytonWorkout(bytes).timeCreated;
  } catch {
    return Number.NaN;
  }
}
