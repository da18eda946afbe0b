import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { type Palette, textSize, useColors } from '../theme.tsx';

/** What a text is for decides how it looks. */
type WordsRole = 'figure' | 'title' | 'heading' | 'strong' | 'body' | 'small' | 'caption';
export type WordsTone = 'text' | 'muted' | 'primary' | 'success' | 'warning' | 'alert';

interface WordsProps {
  as?: WordsRole;
  tone?: WordsTone;
  /** Makes it a heading for people who listen to screens: 2 for a screen's parts, 3 for what stands in them. */
  level?: 1 | 2 | 3;
  /** Cuts what is longer. */
  lines?: number;
  align?: 'left' | 'center' | 'right';
  /** Digits of one width, so that columns of figures stand in line. */
  tabular?: boolean;
  selectable?: boolean;
  /** Read out as soon as it shows or changes. */
  live?: boolean;
  /** For the place in its row; colour and size come from the role. */
  style?: StyleProp<TextStyle>;
  children: ReactNode;
}

/** All text that isn't part of a control. */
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
  // In a row, no word breaks in its middle unless it is longer than the row.
  whole: { minWidth: 'auto', maxWidth: '100%' },
  figure: { fontSize: textSize.display, fontWeight: '700', fontVariant: ['tabular-nums'] },
  title: { fontSize: textSize.title, fontWeight: '700', lineHeight: 25 },
  heading: { fontSize: textSize.heading, fontWeight: '700' },
  strong: { fontSize: textSize.bodyLarge, fontWeight: '700' },
  body: { fontSize: textSize.body, lineHeight: 19 },
  small: { fontSize: textSize.label, lineHeight: 17 },
  /** Over a group of rows. */
  caption: {
    fontSize: textSize.caption,
    fontWeight: '700',
    letterSpacing: 0.6,
    textTransform: 'uppercase',
  },
  tabular: { fontVariant: ['tabular-nums'] },
});
