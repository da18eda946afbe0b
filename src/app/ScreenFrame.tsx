import { Component, type ReactNode, Suspense } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { messageOf } from './errors.ts';
import { t } from './texts/texts.ts';
import { useV3Theme, v3Spacing, v3Type } from './theme.tsx';

/** Around each screen: a spinner while it is being loaded, and a message when it can't be shown. */
export function ScreenFrame({ children }: { children: ReactNode }) {
  return (
    <FailureFrame>
      <Suspense fallback={<Loading />}>{children}</Suspense>
    </FailureFrame>
  );
}

class FailureFrame extends Component<{ children: ReactNode }, { failure?: unknown }> {
  override state: { failure?: unknown } = {};

  static getDerivedStateFromError(failure: unknown) {
    return { failure };
  }

  override render() {
    if (!('failure' in this.state)) return this.props.children;
    return <Failure message={messageOf(this.state.failure)} />;
  }
}

function Loading() {
  const colors = useV3Theme();
  return (
    <View style={styles.middle}>
      <ActivityIndicator color={colors.primary} aria-label={t.loading} />
    </View>
  );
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
