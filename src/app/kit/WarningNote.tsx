/*
 * Shows a text next to a warning icon, and removes a leading warning sign from the text so that it
 * doesn't appear twice.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '../Icon.tsx';
import { cornerRadius, textSize, useColors } from '../theme.tsx';

export function WarningNote({ text }: { text: string }) {
  // The pattern below matches the sign with or without its variation selector, but only at the
  // very start and with a space after it.
  const colors = useColors();
  return (
    <View role="note" style={[styles.note, { backgroundColor: colors.card }]}>
      <Icon name="warning" size={15} color={colors.warning} />
      {/* Some texts start with the same sign as the icon. */}
      <Text style={[styles.text, { color: colors.mutedText }]}>{text.replace(/^⚠\uFE0F? /, '')}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  note: { flexDirection: 'row', gap: 8, padding: 12, borderRadius: cornerRadius.small },
  text: { flex: 1, fontSize: textSize.label, lineHeight: 17 },
});
