import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either, labelled } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import { isUnderWay } from '../../devices/watch/reportedJob.ts';
import type { CalendarSyncResult } from '../plan/syncCalendar.ts';
import type { Transfers } from './transfers.ts';

/** Puts the next workouts onto the watch, and tells what became of them. */
export function SyncStatus({ transfers }: { transfers: Transfers }) {
  const { syncProgress, syncResult } = useStore(transfers);
  const phase = syncProgress?.phase ?? 'done';
  const isSyncing = isUnderWay({ phase });
  return (
    <Stack gap={8}>
      {isSyncing && <BusyLine text={phase === 'waiting' ? t.watchInUse : t.workoutCalendarSyncing} />}
      {syncProgress?.phase === 'error' && (
        <Words tone="alert" live>
          {syncProgress.error}
        </Words>
      )}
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
  const listed = (labels: readonly string[]) => labels.join(', ');
  return (
    <Stack gap={4}>
      {removed.length > 0 && (
        <Words>
          {labelled(
            counted(
              removed.length,
              'workout taken off|workouts taken off',
              'séance retirée|séances retirées',
            ),
            listed(removed),
          )}
        </Words>
      )}
      {added.length > 0 && (
        <Words>
          {labelled(counted(added.length, 'new workout', 'nouvelle séance|nouvelles séances'), listed(added))}
        </Words>
      )}
      {waiting.length > 0 && (
        <Words tone="muted">{labelled(t.workoutCalendarWaiting, listed(waiting))}</Words>
      )}
      {pendingCompile.length > 0 && (
        <Words tone="warning">
          {labelled(either('Still to be compiled', 'Encore à compiler'), listed(pendingCompile))}
        </Words>
      )}
      {refused.map(({ label, reason }) => (
        <Words key={label} tone="alert" live>
          {labelled(label, reason)}
        </Words>
      ))}
      {!refused.length && !pendingCompile.length && (
        <Words tone="success" live>
          {t.workoutCalendarSyncedMsg}
        </Words>
      )}
    </Stack>
  );
}
