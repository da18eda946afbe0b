import { BottomSheet } from '../../app/kit/BottomSheet.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { CompilerSteps } from '../watchapps/CompilerSteps.tsx';
import type { WorkoutCalendar } from './workoutCalendar.ts';

/** Takes a workout of the plan to the compiler site, and its program back. */
export function CompileSheet({ calendar }: { calendar: WorkoutCalendar }) {
  const { plan, compiling } = useStore(calendar);
  const entry = plan.find(({ uid }) => uid === compiling?.uid);
  if (!entry) return null;
  return (
    <BottomSheet visible label={entry.workoutName} onClose={calendar.stopCompiling}>
      <Stack gap={12}>
        <Words as="title" level={2}>
          {entry.workoutName}
        </Words>
        <CompilerSteps
          handOff={calendar.handOff}
          makeSource={() => calendar.source(entry)}
          name={entry.workoutName}
        />
        <Button label={t.cancel} variant="text" tone="muted" onPress={calendar.stopCompiling} />
      </Stack>
    </BottomSheet>
  );
}
