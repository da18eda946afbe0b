import type { ReactNode, Ref } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { spacing, useColors } from '../theme.tsx';
import { loadingName } from './faces.tsx';
import { PullToRefresh } from './PullToRefresh.tsx';

interface PageProps {
  /**
   * Uses more of a large window, for `Columns` and `Cards`. A single column is easy to read only up to its usual width.
   */
  isWide?: boolean;
  gap?: number;
  /** Lets the user pull the page down to reload it. */
  onRefresh?: () => void;
  refreshing?: boolean;
  scrollRef?: Ref<ScrollView>;
  children: ReactNode;
}

/** The frame of a screen that scrolls, with its content in a centred column. */
export function Page({
  isWide = false,
  gap = 12,
  onRefresh,
  refreshing = false,
  scrollRef,
  children,
}: PageProps) {
  const colors = useColors();
  const { bottom } = useSafeAreaInsets();
  const page = (
    <ScrollView
      ref={scrollRef}
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: colors.background }}
      contentContainerStyle={[
        styles.column,
        { maxWidth: isWide ? 1160 : 720, gap, paddingBottom: spacing.medium + bottom },
      ]}
    >
      {children}
    </ScrollView>
  );
  return onRefresh ? (
    <PullToRefresh refreshing={refreshing} onRefresh={onRefresh} label={loadingName()}>
      {page}
    </PullToRefresh>
  ) : (
    page
  );
}

const styles = StyleSheet.create({
  column: { width: '100%', alignSelf: 'center', padding: spacing.medium },
});
