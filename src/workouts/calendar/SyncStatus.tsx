/*
 * Starts a watch sync and shows how it goes. The button calls `syncWatch`, and the progress and
 * result that arrive in the `transfers` store drive the busy line, the error and the summary. Each
 * has its own condition, so a result that is still in the store stays visible beside a running
 * sync or an error.
 */
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either, labelled } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import { isUnderWay } from '../../devices/watch/reportedJob.ts';
import type { CalendarSyncResult } from '../plan/syncCalendar.ts';
import type { Transfers } from './transfers.ts';

/** Puts the next workouts onto the watch, and shows the result. */
export function SyncStatus({ transfers }: { transfers: Transfers }) {
  const { syncProgress, syncResult } = useStore(transfers);
  // Without any progress the phase counts as done, so that the button isn't blocked before the
  // first sync.
  const phase = syncProgress?.phase ?? 'done';
  const isSyncing = isUnderWay({ phase });
  return (
    <Stack gap={8}>
      {isSyncing && <BusyLine text={phase === 'waiting' ? t.watchInUse : t.workoutCalendarSyncing} />}
      {syncProgress?.phase === 'error' && <Problem text={syncProgress.error} />}
      {syncResult && <SyncSummary {...syncResult} />}
      <Button
        label={t.workoutCalendarSyncBtn}
        tone="primary"
        disabled={isSyncing}
        onPress={transfers.syncWatch}
      />
    </Stack>
  );
}

function SyncSummary({ removed, added, waiting, pendingCompile, refused }: CalendarSyncResult) {
  // A bar separates singular and plural, first in English, then in French. `as const` keeps this a
  // tuple, so that it can be spread into separate arguments.
  const takenOff = ['workout removed|workouts removed', 'séance retirée|séances retirées'] as const;
  // The order here is the order on the screen, and empty lists are left out. With one workout
  // added and two waiting, two lines appear.
  const lists = [
    { title: counted(removed.length, ...takenOff), labels: removed },
    { title: counted(added.length, 'new workout', 'nouvelle séance|nouvelles séances'), labels: added },
    { title: t.workoutCalendarWaiting, labels: waiting, tone: 'muted' },
    { title: either('Still to be compiled', 'Encore à compiler'), labels: pendingCompile, tone: 'warning' },
  ] as const;
  // The success text needs `refused` and `pendingCompile` to be empty. Entries in `waiting` don't
  // hold it back, so one added and two waiting still counts as synced.
  return (
    <Stack gap={4}>
      {lists
        .filter(({ labels }) => labels.length > 0)
        .map(({ title, labels, ...tone }) => (
          <Words key={title} {...tone}>
            {labelled(title, labels.join(', '))}
          </Words>
        ))}
      {refused.map(({ label, reason }) => (
        <Problem key={label} text={labelled(label, reason)} />
      ))}
      {!refused.length && !pendingCompile.length && (
        <Words tone="success" live>
          {t.workoutCalendarSyncedMsg}
        </Words>
      )}
    </Stack>
  );
}
