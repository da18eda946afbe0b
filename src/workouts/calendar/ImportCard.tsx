import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import type { Transfers } from './transfers.ts';

/** Brings planned workouts from intervals.icu. */
export function ImportCard({ transfers }: { transfers: Transfers }) {
  const { importFrom, importTo, isImporting } = useStore(transfers);
  return (
    <Section title={t.workoutCalendarImportTitle} description={t.workoutCalendarImportDesc}>
      <Row wrap={false}>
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
      <Button label={t.workoutCalendarImportBtn} loading={isImporting} onPress={transfers.importPlanned} />
    </Section>
  );
}
