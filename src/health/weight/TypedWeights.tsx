import { useMemo, useState } from 'react';
import { View } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { WeightDiary } from './weightDiary.ts';

/** Years of daily weights would take seconds to draw. */
const AT_ONCE = 30;

/** What the user typed, the newest first. */
export function TypedWeights({ diary }: { diary: WeightDiary }) {
  const colors = useColors();
  const series = useStore(diary, (state) => state.series);
  const typed = useMemo(() => series.filter(({ source }) => source === 'manual').reverse(), [series]);
  const [most, setMost] = useState(AT_ONCE);
  const older = typed.length - most;
  if (!typed.length) return null;
  const remove = either('Remove', 'Supprimer');
  return (
    <Section title={either('Typed by hand', 'Saisies à la main')}>
      <View>
        {typed.slice(0, most).map((entry) => {
          const date = fmtDate(entry.date) || entry.date;
          return (
            <ListRow key={entry.date} title={date} value={`${written(entry.weightKg, 1)} kg`} isSet={false}>
              <TextLink
                label={remove}
                accessibilityLabel={`${remove} ${date}`}
                color={colors.error}
                onPress={() => diary.remove(entry)}
              />
            </ListRow>
          );
        })}
      </View>
      {older > 0 && (
        <Button
          label={either(`${older} older`, `${older} plus anciennes`)}
          variant="text"
          onPress={() => setMost(most + AT_ONCE)}
        />
      )}
    </Section>
  );
}
