/*
 * Shows the pictograms with their names, then the watch icon alone at several sizes. The grid is
 * built from the keys of pictograms, so a new icon appears without a change here.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '../app/Icon.tsx';
import { pictograms } from '../app/icons/pictograms.ts';
import { Section } from '../app/kit/Section.tsx';
import { textSize, useColors } from '../app/theme.tsx';

export function IconSamples() {
  const colors = useColors();
  // Object.keys returns plain strings, so the cast is needed to pass a key to Icon as its name.
  const names = Object.keys(pictograms) as IconName[];
  // The watch is drawn at 29 in the grid to stay just below the 30 points from which it becomes a
  // picture. The row of sizes has both 29 and 30, so the two forms stand next to each other.
  return (
    <Section title="Icon" description="At 30 points and larger, the watch is a picture.">
      <View style={styles.grid}>
        {names.map((name) => (
          <View key={name} style={styles.icon}>
            <Icon name={name} size={name === 'watch' ? 29 : 32} color={colors.text} />
            <Text numberOfLines={1} style={{ color: colors.mutedText, fontSize: textSize.tiny }}>
              {name}
            </Text>
          </View>
        ))}
      </View>
      <View style={styles.sizes}>
        {[16, 20, 29, 30, 53].map((size) => (
          <Icon key={size} name="watch" size={size} color={colors.text} />
        ))}
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', marginTop: 12, rowGap: 16 },
  icon: { width: 66, alignItems: 'center', gap: 6 },
  sizes: { flexDirection: 'row', alignItems: 'center', gap: 16, marginTop: 24 },
});
