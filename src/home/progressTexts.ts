import { t } from '../app/texts/texts.ts';
import { either, labelled } from '../base/language.ts';
import { isUnderWay } from '../devices/watch/reportedJob.ts';
import { type HomeState, isGarminStorageLinked, type JobProgress } from './homeState.ts';

/** What buttons and the status line say while Home's jobs are running. */

export function syncLabel({ phase }: JobProgress): string {
  if (phase === 'connecting') return t.conn;
  if (phase === 'fetching') return t.read;
  if (phase === 'writing') return t.save;
  if (phase === 'done') return t.synced;
  if (phase === 'error') return t.retry;
  return phase === 'idle' ? t.homeSyncActivitiesBtn : '…';
}

export function garminLabel({ phase }: JobProgress): string {
  if (phase === 'reading') return t.conn;
  if (phase === 'done') return t.synced;
  if (phase === 'error') return t.retry;
  return phase === 'idle' ? t.homeSyncActivitiesBtn : t.read;
}

export const countOf = ({ current, total }: JobProgress): string | undefined =>
  total > 0 ? `${current}/${total}` : undefined;

/** While the job is running, the status line shows its progress. */
export function orbitLabel({ phase }: HomeState['orbit']): string {
  if (phase === 'error') return either('Try GPS data again', 'Réessayer les données GPS');
  return phase === 'done' ? t.gpsDoneMsg : t.gpsIdle;
}

export const timeLabel = ({ isTimeSyncing, timeSyncResult }: HomeState): string =>
  isTimeSyncing ? t.connecting : (timeSyncResult ?? t.homeSyncTimeButton);

export interface StatusText {
  text: string;
  tone: 'muted' | 'alert';
}

export function statusOf(state: HomeState): StatusText {
  const { lastAction, orbit, sync, garminSync, isWaiting } = state;
  if (isWaiting) return { text: t.watchInUse, tone: 'muted' };
  // Once the orbits are up to date, the button for GPS data already says so.
  const isAboutOrbits = lastAction === 'orbital' && orbit.phase !== 'done';
  const shown = isGarminStorageLinked(state) ? garminSync : isAboutOrbits ? orbit : sync;
  if (shown.phase === 'error') {
    const error = ('error' in shown && shown.error) || t.error;
    // The tile above says that the activities have arrived: this isn't about them.
    return { text: shown === orbit ? labelled(t.gpsIdle, error) : error, tone: 'alert' };
  }
  return { text: 'newCount' in shown ? syncText(shown) : orbitText(shown), tone: 'muted' };
}

function orbitText({ phase }: HomeState['orbit']): string {
  if (phase === 'connecting') return t.connecting;
  if (phase === 'downloading') return t.gpsDownloadingMsg;
  if (phase === 'writing') return t.writing;
  return t.gpsIdle;
}

function syncText({ phase, newCount, note }: JobProgress): string {
  if (phase === 'idle') return t.idle;
  if (phase === 'connecting') return t.connecting;
  if (phase === 'fetching' || phase === 'reading') return t.fetching;
  if (phase === 'writing') return t.writing;
  return phase === 'done' ? [t.done(newCount), note].filter(Boolean).join(' · ') : '';
}

/** The parts of the progress from 0 to 1 during which a sync reads the logs and stores them. */
const STRETCHES: Partial<Record<JobProgress['phase'], [from: number, to: number]>> = {
  connecting: [0, 0.05],
  fetching: [0.05, 0.4],
  reading: [0, 0.05],
  writing: [0.4, 1],
};

/** The progress of the device's running job, from 0 to 1; null without a job. */
export function shareDone(state: HomeState): number | null {
  const running = [state.sync, state.garminSync].find(isUnderWay);
  if (!running) return null;
  const [from, to] = STRETCHES[running.phase] ?? [0, 1];
  return from + (to - from) * (running.total > 0 ? running.current / running.total : 0);
}
