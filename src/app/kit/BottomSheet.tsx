import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { Modal, Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { cornerRadius, spacing, useColors } from '../theme.tsx';
import { focusOn, useKeptFocus } from './keptFocus.ts';

interface BottomSheetProps {
  visible: boolean;
  /** What the sheet is about, for people who listen to screens. */
  label: string;
  onClose(): void;
  children: ReactNode;
}

/** A sheet that slides in from below over the dimmed screen; Back and a tap outside close it. */
export function BottomSheet({ visible, label, onClose, children }: BottomSheetProps) {
  return (
    <Modal transparent visible={visible} aria-label={label} animationType="slide" onRequestClose={onClose}>
      <View style={styles.frame}>
        <Pressable style={[StyleSheet.absoluteFill, styles.backdrop]} onPress={onClose} tabIndex={-1} />
        <Sheet>{children}</Sheet>
      </View>
    </Modal>
  );
}

function Sheet({ children }: { children: ReactNode }) {
  const colors = useColors();
  const { height } = useWindowDimensions();
  const { bottom } = useSafeAreaInsets();
  const sheet = useRef<View>(null);
  useKeptFocus(sheet);
  // Otherwise the first field takes the focus, and the phone's keyboard covers what the sheet says.
  useLayoutEffect(() => focusOn(sheet), []);
  return (
    <View
      ref={sheet}
      tabIndex={-1}
      style={[
        styles.sheet,
        { backgroundColor: colors.background, borderColor: colors.border, maxHeight: height * 0.85 },
      ]}
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: spacing.medium, paddingBottom: spacing.medium + bottom }}
      >
        {children}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  backdrop: { backgroundColor: '#00000066' },
  sheet: {
    width: '100%',
    maxWidth: 640,
    borderTopLeftRadius: cornerRadius.card,
    borderTopRightRadius: cornerRadius.card,
    borderWidth: StyleSheet.hairlineWidth,
    borderBottomWidth: 0,
    overflow: 'hidden',
    outlineWidth: 0,
  },
});
