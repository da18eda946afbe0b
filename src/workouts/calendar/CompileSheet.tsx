/*
 * Shows the compiling steps for the planned workout that the calendar store marks as `compiling`,
 * in a sheet that closes through `stopCompiling`.
 */
import { Button } from '../../app/kit/Button.tsx';
import { TitledSheet } from '../../app/kit/TitledSheet.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { CompilerSteps } from '../watchapps/CompilerSteps.tsx';
import type { WorkoutCalendar } from './workoutCalendar.ts';

/** Takes a planned workout to the compiler site, and brings its program back. */
export function CompileSheet({ calendar }: { calendar: WorkoutCalendar }) {
  // Looked up by uid at each render, so the sheet disappears when the entry leaves the plan.
  // Without a `compiling` value, no uid matches.
  const { plan, compiling } = useStore(calendar);
  const entry = plan.find(({ uid }) => uid === compiling?.uid);
  if (!entry) return null;
  return (
    <TitledSheet title={entry.workoutName} onClose={calendar.stopCompiling}>
      <CompilerSteps
        handOff={calendar.handOff}
        makeSource={() => calendar.source(entry)}
        name={entry.workoutName}
      />
      <Button label={t.cancel} variant="text" tone="muted" onPress={calendar.stopCompiling} />
    </TitledSheet>
  );
}
