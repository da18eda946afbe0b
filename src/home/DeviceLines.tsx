import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { textSize, useColors } from '../app/theme.tsx';

/** The parts that the cards of all devices are made of. */

export function CardTitle({ children }: { children: string }) {
  const colors = useColors();
  return (
    <Text role="heading" aria-level={2} style={[styles.title, { color: colors.text }]}>
      {children}
    </Text>
  );
}

export function CardLine({ children }: { children: string }) {
  const colors = useColors();
  return <Text style={[styles.line, { color: colors.mutedText }]}>{children}</Text>;
}

export const CardRow = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>;

/** Anything but a chip in such a row. */
export const BesideChips = ({ children }: { children: ReactNode }) => (
  <View style={styles.besideChips}>{children}</View>
);

/** What a card leads to, in line with its text. */
export const CardLinks = ({ children }: { children: ReactNode }) => (
  <View style={styles.links}>{children}</View>
);

const styles = StyleSheet.create({
  title: { flexShrink: 1, fontSize: textSize.title, fontWeight: '700', lineHeight: 26, marginBottom: 4 },
  line: { fontSize: textSize.body, lineHeight: 20 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8, marginTop: 8 },
  besideChips: { flexDirection: 'row', alignItems: 'center', gap: 5, marginRight: 2 },
  links: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: 4,
    marginTop: 6,
    marginBottom: -10,
    marginLeft: -8,
  },
});
