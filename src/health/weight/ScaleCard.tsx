/*
 * Sums up the scale in one pressable line and follows the diary's store, so the line changes with
 * it. The dot shows whether the scale is being listened to, and `stateText` chooses the words. A
 * fresh weigh-in adds a second line below.
 */
import { Card } from '../../app/kit/Card.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { phone } from '../../phone/phone.ts';
import type { WeighIn } from '../scale/weighIns.ts';
import { ageText } from './ageText.ts';
import type { WeightDiary } from './weightDiary.ts';

/** The state of the scale, on a line that opens its setup. */
export function ScaleCard({ diary, onPress }: { diary: WeightDiary; onPress(): void }) {
  const colors = useColors();
  const { address, scale, fresh, weighIns } = useStore(diary);
  // Takes the last entry without a `by`, which may be older than the last in the list. It is
  // undefined if there is none.
  const last = weighIns.findLast(({ by }) => !by);
  return (
    <Card padding={8} style={{ paddingHorizontal: 16 }}>
      <ListRow
        dot={scale.listening ? colors.success : colors.mutedText}
        title={stateText(address !== null, scale.listening, last)}
        onPress={onPress}
      />
      {fresh && (
        <Words as="strong" tone="success" live style={{ paddingBottom: 6 }}>
          {either(`New weigh-in: ${fresh}`, `Nouvelle pesée : ${fresh}`)}
        </Words>
      )}
    </Card>
  );
}

/**
 * The order matters: a scale that isn't set up is reported before one that isn't listened to, and
 * a weight is named only while listening.
 */
function stateText(isKnown: boolean, listening: boolean, last: WeighIn | undefined): string {
  const scale = either('Bluetooth scale: ', 'Balance Bluetooth : ');
  if (!isKnown) return scale + either('tap to set up', 'touchez pour la configurer');
  if (!listening) return scale + either('not listening', 'pas à l’écoute');
  if (!last) return scale + either('listening, no weigh-in yet', 'à l’écoute, pas encore de pesée');
  // The clock gives milliseconds, so it is divided first: 1,000,000 ms and a `t` of 940 make an
  // age of 60 seconds.
  const age = ageText(phone().clock.now() / 1000 - last.t);
  const weight = `${written(last.weightKg, 1)} kg`;
  return scale + either(`listening, ${weight} ${age}`, `à l’écoute, ${weight} ${age}`);
}
