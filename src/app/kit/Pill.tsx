/*
 * Draws a bordered button with a label, an optional mark and a caret, and tells screen readers
 * that it opens a dialog. It keeps no state: the caller passes `isActive`, which colours the
 * border and the text, while the background depends on hovering alone.
 */
import { Pressable, StyleSheet, Text } from 'react-native';
import { textSize, useColors } from '../theme.tsx';
import { TouchArea } from './TouchArea.tsx';

interface PillProps {
  label: string;
  /** Shown next to the label, such as an arrow. */
  mark?: string;
  isActive?: boolean;
  onPress(): void;
}

/** A small button that opens a menu. */
export function Pill({ label, mark, isActive = false, onPress }: PillProps) {
  const colors = useColors();
  // Shared by the label and the mark. The caret stays muted in both states.
  const color = isActive ? colors.primaryInk : colors.text;
  return (
    <Pressable
      role="button"
      aria-haspopup="dialog"
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.pill,
        {
          borderColor: isActive ? colors.primary : colors.border,
          backgroundColor: hovered ? colors.cardNested : colors.card,
        },
        pressed && styles.pressed,
      ]}
    >
      <TouchArea y={5} />
      <Text style={[styles.label, { color }]}>{label}</Text>
      {mark && <Text style={[styles.label, { color }]}>{mark}</Text>}
      <Text aria-hidden style={[styles.caret, { color: colors.mutedText }]}>
        ▾
      </Text>
    </Pressable>
  );
}

/**
 * The height of the pill is fixed. `TouchArea` enlarges what reacts to a finger without changing
 * the visible size.
 */
const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 34,
    paddingHorizontal: 11,
    borderWidth: 1,
    borderRadius: 8,
  },
  pressed: { opacity: 0.7 },
  label: { fontSize: textSize.body, fontWeight: '600' },
  caret: { fontSize: textSize.label },
});
