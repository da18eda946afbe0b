/*
 * Draws a line with a file name, cut off after one line, and a text button that calls the share
 * handler.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { textSize, useColors } from '../theme.tsx';

interface ExportedFileRowProps {
  fileName: string;
  onShare(): void;
  /**
   * Both the visible text and the start of the button's spoken name: "Share" with "a.csv" is read
   * as "Share a.csv", which tells several rows apart.
   */
  shareLabel: string;
}

export function ExportedFileRow({ fileName, onShare, shareLabel }: ExportedFileRowProps) {
  const colors = useColors();
  return (
    <View style={[styles.row, { borderTopColor: `${colors.mutedText}22` }]}>
      <Text numberOfLines={1} style={[styles.name, { color: colors.mutedText }]}>
        {fileName}
      </Text>
      <Pressable
        role="button"
        aria-label={`${shareLabel} ${fileName}`}
        onPress={onShare}
        style={({ pressed }) => [styles.share, pressed && styles.pressed]}
      >
        <Text style={[styles.label, { color: colors.primaryInk }]}>{shareLabel}</Text>
      </Pressable>
    </View>
  );
}

/**
 * The padding of 14 and the margin of -14 cancel out in the layout. As the name keeps a distance
 * of 10, the touch area reaches 4 into it.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingTop: 8, borderTopWidth: 1 },
  name: { flex: 1, marginRight: 10, fontSize: textSize.label },
  // The touch area extends beyond the text without making the row taller.
  share: { padding: 14, margin: -14 },
  pressed: { opacity: 0.2 },
  label: { fontSize: textSize.label, fontWeight: '700' },
});
