import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either, labelled } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { isRecord } from '../../phone/answers.ts';
import { ejectHint } from '../../phone/drives.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';
import type { WorkoutPlan } from '../plan/planStore.ts';
import { type Failure, withReasons } from '../plan/withReasons.ts';
import { type BikeComputer, isPlannedFor, type SentFile } from './bikeComputers.ts';
import { namesOn } from './bikeNames.ts';

/** A workout that this app has sent to a bike computer. */
interface SentWorkout extends SentFile {
  device: BikeComputer['id'];
  uid: string;
  date: string;
  /** Its name on the device. */
  name: string;
  /** The steps as JSON. */
  steps: string;
}

const sentWorkouts = preference(
  'workoutCalendar.onBikes.v1',
  listOf((value): value is SentWorkout => isRecord(value) && typeof value.uid === 'string'),
  [],
);

export const hasWorkoutsOn = async ({ id }: BikeComputer): Promise<boolean> =>
  (await sentWorkouts.get()).some(({ device }) => device === id);

const isSame = (one: SentWorkout) => (other: SentWorkout) =>
  other.device === one.device && other.name === one.name;

const forget = (gone: SentWorkout) =>
  sentWorkouts
    .change((all) => all.filter((one) => !isSame(gone)(one) || one.timeCreated !== gone.timeCreated))
    .catch(() => {});
/** Keeps earlier workouts of the same name: one may still be on the device until this one has arrived. */
const rememberBegun = (sent: SentWorkout) => sentWorkouts.change((all) => [...all, sent]).catch(() => {});
const rememberSent = (sent: SentWorkout) =>
  sentWorkouts.change((all) => [...all.filter((one) => !isSame(sent)(one)), sent]).catch(() => {});

export interface BikeOutcome {
  sent: number;
  failed: Failure[];
  /** Workouts that arrived without some of their targets. */
  aimless: string[];
  /**
   * Earlier workouts that are no longer planned like this. `takenOff` ones have been removed, `left` ones the app can't
   * remove.
   */
  takenOff: string[];
  left: string[];
}

/** Sends the chosen workouts, and removes what an earlier plan has left on the device. */
export async function sendToBike(
  bike: BikeComputer,
  plan: WorkoutPlan,
  chosen: WorkoutPlan,
): Promise<BikeOutcome> {
  const isChosen = ({ uid }: { uid: string }) => chosen.some((entry) => entry.uid === uid);
  const names = namesOn(
    bike,
    plan.filter((entry) => isChosen(entry) || isPlannedFor(bike, entry)),
  );
  const stepsOf = (uid: string) => JSON.stringify(plan.find((entry) => entry.uid === uid)?.workout?.steps);
  const [failed, aimless]: [Failure[], string[]] = [[], []];
  let sent = 0;
  await bike.connect();
  for (const { uid, date, workout, workoutName } of chosen) {
    const name = names.get(uid) ?? workoutName;
    try {
      if (!workout) continue;
      let sentWorkout: SentWorkout = {
        device: bike.id,
        uid,
        date,
        name,
        steps: JSON.stringify(workout.steps),
      };
      const isAimless = await bike.losesTargets(workout);
      await bike.send({ ...workout, name }, (file) => {
        sentWorkout = { ...sentWorkout, ...file };
        return rememberBegun(sentWorkout);
      });
      await rememberSent(sentWorkout);
      sent++;
      if (isAimless) aimless.push(workoutName);
    } catch (error) {
      failed.push({ name: workoutName, reason: messageOf(error) || t.unknownError });
    }
  }
  /** A workout that wasn't chosen keeps the name that it has on the device. */
  const isAsPlanned = (one: SentWorkout) =>
    stepsOf(one.uid) === one.steps &&
    (isChosen(one)
      ? names.get(one.uid) === one.name
      : one.date >= today() && plan.some(({ uid, date }) => uid === one.uid && date === one.date));
  const outdated = (await sentWorkouts.get()).filter((one) => one.device === bike.id && !isAsPlanned(one));
  return { sent, failed, aimless, ...(await takeOff(bike, outdated)) };
}

async function takeOff(bike: BikeComputer, outdated: readonly SentWorkout[]) {
  const [takenOff, left]: [string[], string[]] = [[], []];
  for (const sent of outdated) {
    try {
      if (!bike.takeOff) throw new Error('only the device itself can');
      if (await bike.takeOff(sent)) takenOff.push(sent.name);
      await forget(sent);
    } catch {
      // A workout for a past day misleads nobody.
      if (sent.date >= today()) left.push(sent.name);
      else if (!bike.takeOff) await forget(sent);
    }
  }
  return { takenOff, left };
}

/** Describes everything that isn't as planned, or returns "". */
export function notesOn(
  { id, takes }: BikeComputer,
  { sent, failed, aimless, takenOff, left }: BikeOutcome,
): string {
  const notes = [
    takenOff.length &&
      `${labelled(counted(takenOff.length, 'workout removed|workouts removed', 'séance retirée|séances retirées'), takenOff.join(', '))}.`,
    left.length &&
      either(
        `Left over from an earlier program, to be deleted on the device: ${left.join(', ')}.`,
        `Restes d’un ancien programme, à supprimer sur l’appareil : ${left.join(', ')}.`,
      ),
    aimless.length &&
      either(
        `Some targets are missing, because the device takes only ${takes}: ${aimless.join(', ')}.`,
        `Il manque certaines cibles, car l’appareil accepte seulement ${takes} : ${aimless.join(', ')}.`,
      ),
    id === 'bryton' && sent + takenOff.length > 0 && ejectHint(id),
  ].filter(Boolean);
  return notes.map((note) => ` ${note}`).join('') + withReasons(either('Failed', 'En échec'), failed);
}
