import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Words } from '../app/kit/Words.tsx';

/** The parts that the cards of all devices are made of. */

export const CardTitle = ({ children }: { children: string }) => (
  <Words as="title" level={2} style={styles.title}>
    {children}
  </Words>
);

export const CardLine = ({ children }: { children: string }) => <Words tone="muted">{children}</Words>;

export const CardRow = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>;

/** Holds whatever isn't a chip in such a row. */
export const BesideChips = ({ children }: { children: ReactNode }) => (
  <View style={styles.besideChips}>{children}</View>
);

/** Links at the end of a card, aligned with its text. */
export const CardLinks = ({ children }: { children: ReactNode }) => (
  <View style={styles.links}>{children}</View>
);

const styles = StyleSheet.create({
  title: { flexShrink: 1, marginBottom: 4 },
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
