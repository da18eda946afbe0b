/*
 * Draws a small picture of a data screen with the field names in their cells. The codes come from
 * `shownFields`, the cell sizes from `GRID_TABLE`, and both are matched by position. That position
 * is also what `onPick` reports, so the caller can change the right entry of the layout.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useGrown } from '../../../app/kit/useGrown.ts';
import { cornerRadius, textSize, useColors } from '../../../app/theme.tsx';
import { FIELD_NAME, GRID_TABLE } from './gridFields.ts';
import { type GridScreen, shownFields } from './gridFile.ts';

interface ScreenPreviewProps {
  screen: GridScreen;
  onPick(index: number): void;
}

/** At this size, the longest word in a field's name just fits its cell on a small phone. */
const LARGEST_NAME = 18;

/** The screen as the device lays it out; a tap on a cell changes what it shows. */
export function ScreenPreview({ screen, onPick }: ScreenPreviewProps) {
  // The two digits appended to `primary` below are a hexadecimal alpha, 14 being 20/255 or about 8
  // %, so the colour has to be in the form #rrggbb.
  const colors = useColors();
  const fontSize = Math.min(LARGEST_NAME, useGrown(textSize.body));
  const fields = shownFields(screen);
  // A number of fields without a table entry gets full-width rows of equal height: a single field
  // fills the screen with [100, 100].
  const cells = GRID_TABLE[fields.length] ?? fields.map(() => [100, 100 / fields.length] as const);
  return (
    <View style={[styles.screen, { borderColor: colors.borderStrong, backgroundColor: colors.cardNested }]}>
      {fields.map((code, index) => {
        // Holds for both sources: a table entry for n fields has n cells, and the fallback makes
        // one per field.
        const [width, height] = cells[index]!;
        return (
          <Pressable
            key={index}
            role="button"
            onPress={() => onPick(index)}
            style={({ pressed, hovered }) => [
              styles.cell,
              { width: `${width}%`, height: `${height}%`, borderColor: colors.border },
              hovered && { backgroundColor: `${colors.primary}14` },
              pressed && { backgroundColor: `${colors.primary}26` },
            ]}
          >
            <Text numberOfLines={2} style={[styles.name, { color: colors.text, fontSize }]}>
              {FIELD_NAME.get(code) ?? String(code)}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * The wrapping row turns percentages into a grid: two cells of 50 % share a line, and one of 100 %
 * takes its own.
 */
const styles = StyleSheet.create({
  screen: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignSelf: 'center',
    width: '100%',
    maxWidth: 240,
    height: 260,
    borderWidth: 1,
    borderRadius: cornerRadius.small,
    overflow: 'hidden',
  },
  cell: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderWidth: StyleSheet.hairlineWidth,
  },
  name: { fontWeight: '600', textAlign: 'center' },
});
