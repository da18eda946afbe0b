import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { Modal, Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { cornerRadius, spacing, useColors } from '../theme.tsx';
import { focusOn, useKeptFocus } from './keptFocus.ts';
import { useHasRoom } from './useHasRoom.ts';

interface BottomSheetProps {
  visible: boolean;
  /** What the sheet is about, for screen readers. */
  label: string;
  onClose(): void;
  children: ReactNode;
}

/**
 * A sheet over the dimmed screen. Back and a tap outside close it. On a phone, it slides in from below. In a wide
 * window, it appears in the middle, because the lower edge is far from what opened it.
 */
export function BottomSheet({ visible, label, onClose, children }: BottomSheetProps) {
  const isCentred = useHasRoom();
  const { height } = useWindowDimensions();
  return (
    <Modal
      transparent
      visible={visible}
      aria-label={label}
      animationType={isCentred ? 'fade' : 'slide'}
      onRequestClose={onClose}
    >
      {/* A keyboard may cover the lower part of the window. */}
      <View style={[styles.frame, isCentred && [styles.centred, { maxHeight: height }]]}>
        <Pressable style={[StyleSheet.absoluteFill, styles.backdrop]} onPress={onClose} tabIndex={-1} />
        <Sheet isCentred={isCentred}>{children}</Sheet>
      </View>
    </Modal>
  );
}

function Sheet({ isCentred, children }: { isCentred: boolean; children: ReactNode }) {
  const colors = useColors();
  const { height } = useWindowDimensions();
  const { bottom } = useSafeAreaInsets();
  const sheet = useRef<View>(null);
  useKeptFocus(sheet);
  // Otherwise, the first field would take the focus, and the phone's keyboard would cover the sheet's text.
  useLayoutEffect(() => focusOn(sheet), []);
  return (
    <View
      ref={sheet}
      tabIndex={-1}
      style={[
        styles.sheet,
        !isCentred && styles.atEdge,
        { backgroundColor: colors.background, borderColor: colors.border, maxHeight: height * 0.85 },
      ]}
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{
          padding: spacing.medium,
          paddingBottom: spacing.medium + (isCentred ? 0 : bottom),
        }}
      >
        {children}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  centred: { justifyContent: 'center' },
  backdrop: { backgroundColor: '#00000066' },
  sheet: {
    width: '100%',
    maxWidth: 640,
    borderRadius: cornerRadius.card,
    borderWidth: StyleSheet.hairlineWidth,
    overflow: 'hidden',
    outlineWidth: 0,
  },
  atEdge: { borderBottomLeftRadius: 0, borderBottomRightRadius: 0, borderBottomWidth: 0 },
});
