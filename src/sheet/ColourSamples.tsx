/*
 * Shows the theme's colours as labelled swatches and its text sizes as lines of text. Both
 * components read the theme's own objects while rendering, so a colour or size added there turns
 * up here without a change to this code.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Section } from '../app/kit/Section.tsx';
import { cornerRadius, textSize, useColors } from '../app/theme.tsx';

/**
 * Each swatch is filled with its own colour but outlined in the border colour, so that one close
 * to the background still has a visible edge.
 */
export function ColourSamples() {
  const colors = useColors();
  return (
    <Section title="Colours" description="useColors()">
      <View style={styles.grid}>
        {Object.entries(colors).map(([name, value]) => (
          <View key={name} style={styles.colour}>
            <View style={[styles.swatch, { backgroundColor: value, borderColor: colors.border }]} />
            <Text numberOfLines={1} style={{ color: colors.text, fontSize: textSize.caption }}>
              {name}
            </Text>
            <Text style={{ color: colors.mutedText, fontSize: textSize.tiny }}>{value}</Text>
          </View>
        ))}
      </View>
    </Section>
  );
}

/**
 * Object.entries keeps the order in which textSize declares its sizes, and reverse() turns that
 * round. It works on the fresh array from Object.entries, so textSize itself stays as it is.
 */
export function TypeSamples() {
  const colors = useColors();
  return (
    <Section title="Type" description="textSize">
      {Object.entries(textSize)
        .reverse()
        .map(([name, size]) => (
          <Text key={name} style={{ color: colors.text, fontSize: size, marginTop: 4 }}>
            {`${name} ${size}`}
          </Text>
        ))}
    </Section>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 8 },
  colour: { width: 84, gap: 2 },
  swatch: { height: 36, borderWidth: 1, borderRadius: cornerRadius.small },
});
