import { ScrollView, StyleSheet } from 'react-native';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { activityIconName } from '../sports/sportNames.ts';

interface SportFilterProps {
  sports: readonly string[];
  /** "" for all. */
  sport: string;
  onChoose(sport: string): void;
}

export function SportFilter({ sports, sport, onChoose }: SportFilterProps) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={styles.bar}
      contentContainerStyle={styles.chips}
    >
      <PickChip label={t.all} picked={!sport} onPress={() => onChoose('')} />
      {sports.map((name) => (
        <PickChip
          key={name}
          label={sportTitle(name)}
          icon={activityIconName(name)}
          picked={name === sport}
          onPress={() => onChoose(name)}
        />
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  bar: { flexGrow: 0, flexShrink: 0 },
  // The bar cuts off what stands out of it, such as the ring of the focus.
  chips: { gap: 8, paddingHorizontal: 12, paddingVertical: 5 },
});
