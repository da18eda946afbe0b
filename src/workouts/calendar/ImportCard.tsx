/*
 * Shows a form for a range of dates whose state lives in the shared `transfers` store, not in the
 * component. Typing writes the raw text into that store, which renders the card again with a newly
 * derived problem.
 */
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { importProblem } from './plannedImport.ts';
import type { Transfers } from './transfers.ts';

/** Imports planned workouts from intervals.icu. */
export function ImportCard({ transfers }: { transfers: Transfers }) {
  const state = useStore(transfers);
  const { importFrom, importTo, isImporting } = state;
  // An empty string means that the import may start. Any other text is shown and also disables the
  // button, so `importPlanned` can't be started from here with input that `importProblem` objects
  // to.
  const problem = importProblem(state);
  return (
    <Section title={t.workoutCalendarImportTitle} description={t.workoutCalendarImportDesc}>
      <Row>
        <FieldRow
          caption={t.workoutCalendarImportFrom}
          value={importFrom}
          onChangeText={(text) => transfers.set({ importFrom: text })}
        />
        <FieldRow
          caption={t.workoutCalendarImportTo}
          value={importTo}
          onChangeText={(text) => transfers.set({ importTo: text })}
        />
      </Row>
      <Problem text={problem} />
      <Button
        label={t.workoutCalendarImportBtn}
        loading={isImporting}
        disabled={problem !== ''}
        onPress={transfers.importPlanned}
      />
    </Section>
  );
}
