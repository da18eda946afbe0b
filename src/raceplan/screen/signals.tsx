import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Words, type WordsTone } from '../../app/kit/Words.tsx';
import { cornerRadius } from '../../app/theme.tsx';

/** The planner's colours for good, doubtful and bad. They are the same in the dark theme. Text has tones instead. */
export const signals = { red: '#d6453f', amber: '#e0912f', green: '#2e9e6b' } as const;
export type Signal = keyof typeof signals;

export const signalOfMargin = (marginS: number): Signal => (marginS < 0 ? 'red' : 'green');

export const toneOfMargin = (marginS: number): WordsTone => (marginS < 0 ? 'alert' : 'success');

/** A note that the rider should see, but that doesn't get in the way. */
export const SignalNote = ({ signal, children }: { signal: Signal; children: ReactNode }) => (
  <View
    role="note"
    style={[styles.note, { borderLeftColor: signals[signal], backgroundColor: `${signals[signal]}1F` }]}
  >
    <Words>{children}</Words>
  </View>
);

const styles = StyleSheet.create({
  note: {
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderLeftWidth: 3,
    borderTopRightRadius: cornerRadius.small,
    borderBottomRightRadius: cornerRadius.small,
  },
});
