import { View } from 'react-native';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { either } from '../../app/texts/texts.ts';
import { useV3Theme } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { fixed } from '../../base/figures.ts';
import { useStore } from '../../base/store.ts';
import type { WeightDiary } from './weightDiary.ts';

/** What the user typed, the newest first. */
export function TypedWeights({ diary }: { diary: WeightDiary }) {
  const colors = useV3Theme();
  const typed = useStore(diary)
    .series.filter(({ source }) => source === 'manual')
    .reverse();
  if (!typed.length) return null;
  const remove = either('Remove', 'Supprimer');
  return (
    <Section title={either('Manual entries', 'Saisies à la main')}>
      <View>
        {typed.map((entry) => {
          const date = fmtDate(entry.date) || entry.date;
          return (
            <ListRow key={entry.date} title={date} value={`${fixed(entry.weightKg, 1)} kg`} isSet={false}>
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
    </Section>
  );
}
