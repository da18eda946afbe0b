import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { type Palette, textSize, useColors } from '../theme.tsx';

/** The purpose of a text, which decides its look. */
type WordsRole = 'figure' | 'title' | 'heading' | 'strong' | 'body' | 'small' | 'caption';
export type WordsTone = 'text' | 'muted' | 'primary' | 'success' | 'warning' | 'alert';

interface WordsProps {
  as?: WordsRole;
  tone?: WordsTone;
  /** Makes the text a heading for screen readers: 2 for the parts of a screen, 3 for what is inside them. */
  level?: 1 | 2 | 3;
  /** Cuts off a text with more lines. */
  lines?: number;
  align?: 'left' | 'center' | 'right';
  /** Gives all digits the same width, so that columns of figures line up. */
  tabular?: boolean;
  selectable?: boolean;
  /** Makes screen readers say the text as soon as it appears or changes. */
  live?: boolean;
  /** For the position in a row. Colour and size come from `as` and `tone`. */
  style?: StyleProp<TextStyle>;
  children: ReactNode;
}

/** Shows any text that isn't part of a control. */
export function Words({
  as = 'body',
  tone = 'text',
  level,
  lines,
  align,
  tabular,
  selectable,
  live,
  style,
  children,
}: WordsProps) {
  const colors = useColors();
  return (
    <Text
      {...(level ? { role: 'heading', 'aria-level': level } : live && { role: 'status' })}
      numberOfLines={lines}
      selectable={selectable}
      style={[
        styles.whole,
        styles[as],
        { color: toneColor(tone, colors) },
        align && { textAlign: align },
        tabular && styles.tabular,
        style,
      ]}
    >
      {children}
    </Text>
  );
}

function toneColor(tone: WordsTone, colors: Palette): string {
  if (tone === 'muted') return colors.mutedText;
  if (tone === 'primary') return colors.primaryInk;
  return tone === 'alert' ? colors.error : colors[tone];
}

const styles = StyleSheet.create({
  // In a row, words don't break in the middle unless they are longer than the row.
  whole: { minWidth: 'auto', maxWidth: '100%' },
  figure: { fontSize: textSize.display, fontWeight: '700', fontVariant: ['tabular-nums'] },
  title: { fontSize: textSize.title, fontWeight: '700', lineHeight: 25 },
  heading: { fontSize: textSize.heading, fontWeight: '700' },
  strong: { fontSize: textSize.bodyLarge, fontWeight: '700' },
  body: { fontSize: textSize.body, lineHeight: 19 },
  small: { fontSize: textSize.label, lineHeight: 17 },
  /** For the caption above a group of rows. */
  caption: {
    fontSize: textSize.caption,
    fontWeight: '700',
    letterSpacing: 0.6,
    textTransform: 'uppercase',
  },
  tabular: { fontVariant: ['tabular-nums'] },
});
