/*
 * Shows a short status text after a dot of the same colour, in a role that lets screen readers
 * announce changes.
 */
import { StyleSheet, Text, View } from 'react-native';
import { textSize, useColors } from '../theme.tsx';
import { useGrown } from './useGrown.ts';

interface StatusLineProps {
  text: string;
  tone?: 'muted' | 'alert';
}

export function StatusLine({ text, tone = 'muted' }: StatusLineProps) {
  const colors = useColors();
  // Centres the dot on the first line, not on the whole text, so it stays there when the text
  // wraps. For a line height of 17, the margin is (17 - 7) / 2 = 5.
  const marginTop = (useGrown(LINE_HEIGHT) - DOT) / 2;
  const color = tone === 'alert' ? colors.error : colors.mutedText;
  return (
    <View role="status" style={styles.line}>
      <View style={[styles.dot, { marginTop, backgroundColor: color }]} />
      <Text style={[styles.text, { color }]}>{text}</Text>
    </View>
  );
}

const LINE_HEIGHT = 17;
const DOT = 7;

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: 7 },
  dot: { width: DOT, height: DOT, borderRadius: DOT / 2, flexShrink: 0 },
  text: { flexShrink: 1, fontSize: textSize.label, lineHeight: LINE_HEIGHT, fontWeight: '600' },
});
