import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { messageOf } from './errors.ts';
import { t } from './texts/texts.ts';
import { useV3Theme, v3Spacing, v3Type } from './theme.tsx';

/** Around each screen: one that can't be drawn says why, and the others go on. */
export class ScreenFrame extends Component<{ children: ReactNode }, { failure?: { error: unknown } }> {
  override state: { failure?: { error: unknown } } = {};

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  override render() {
    const { failure } = this.state;
    return failure ? <Failure message={messageOf(failure.error)} /> : this.props.children;
  }
}

function Failure({ message }: { message: string }) {
  const colors = useV3Theme();
  return (
    <View role="alert" style={styles.middle}>
      <Text style={[styles.title, { color: colors.text }]}>{t.error}</Text>
      <Text style={[styles.message, { color: colors.mutedText }]}>{message || t.unknownError}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: v3Spacing.large },
  title: { fontSize: v3Type.heading, fontWeight: '700' },
  message: { fontSize: v3Type.body, lineHeight: 19, textAlign: 'center', maxWidth: 480 },
});
