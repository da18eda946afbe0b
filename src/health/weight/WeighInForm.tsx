import { Button } from '../../app/kit/Button.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { WeightDiary } from './weightDiary.ts';

/** A button that turns into a small form. The date is already today's, so only the weight has to be typed. */
export function WeighInForm({ diary }: { diary: WeightDiary }) {
  const { isOpen, date, weight } = useStore(diary, ({ form }) => form);
  if (!isOpen) {
    return <Button label={either('Add a weigh-in', 'Ajouter une pesée')} onPress={diary.openForm} />;
  }
  return (
    <Card>
      <Stack>
        <Row>
          <FieldRow
            caption="Date"
            placeholder={either('DD/MM/YYYY', 'JJ/MM/AAAA')}
            value={date}
            onChangeText={diary.typeDate}
          />
          <FieldRow
            autoFocus
            caption={either('Weight', 'Poids')}
            unit="kg"
            inputMode="decimal"
            value={weight}
            onChangeText={diary.typeWeight}
            onSubmitEditing={diary.saveForm}
          />
        </Row>
        <Row>
          <Button label={t.cancel} variant="outline" onPress={diary.closeForm} />
          <Button label={t.saveBtn} onPress={diary.saveForm} />
        </Row>
      </Stack>
    </Card>
  );
}
