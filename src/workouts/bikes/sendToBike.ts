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

/** A workout that a bike computer has from this app. */
interface SentWorkout extends SentFile {
  device: BikeComputer['id'];
  uid: string;
  date: string;
  /** There. */
  name: string;
  /** As JSON. */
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
/** With what may still lie there under its name, until it is there itself. */
const rememberBegun = (sent: SentWorkout) => sentWorkouts.change((all) => [...all, sent]).catch(() => {});
const rememberSent = (sent: SentWorkout) =>
  sentWorkouts.change((all) => [...all.filter((one) => !isSame(sent)(one)), sent]).catch(() => {});

export interface BikeOutcome {
  sent: number;
  failed: Failure[];
  /** Those that arrived without some of their targets. */
  aimless: string[];
  /** What the device had before and isn't planned so any more: gone now, or out of the app's reach. */
  takenOff: string[];
  left: string[];
}

/** Sends the chosen workouts of the plan, and takes off what an earlier plan has left there. */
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
  /** One that wasn't chosen keeps the name that it has there. */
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
      // Of a day that has passed, it misleads nobody.
      if (sent.date >= today()) left.push(sent.name);
      else if (!bike.takeOff) await forget(sent);
    }
  }
  return { takenOff, left };
}

/** Everything in it that isn't as the plan has it; "" when nothing is. */
export function notesOn(
  { id, takes }: BikeComputer,
  { sent, failed, aimless, takenOff, left }: BikeOutcome,
): string {
  const notes = [
    takenOff.length &&
      `${labelled(counted(takenOff.length, 'workout taken off|workouts taken off', 'séance retirée|séances retirées'), takenOff.join(', '))}.`,
    left.length &&
      either(
        `From an earlier program, and still on the device: ${left.join(', ')}. Delete it there.`,
        `D’un ancien programme, et encore sur l’appareil : ${left.join(', ')}. À supprimer là-bas.`,
      ),
    aimless.length &&
      either(
        `Without some of their targets, as it takes ${takes}: ${aimless.join(', ')}.`,
        `Sans certaines de leurs cibles, car il accepte ${takes} : ${aimless.join(', ')}.`,
      ),
    id === 'bryton' && sent + takenOff.length > 0 && ejectHint(id),
  ].filter(Boolean);
  return notes.map((note) => ` ${note}`).join('') + withReasons(either('Failed', 'En échec'), failed);
}
