/*
 * Shows its children in a centred card above a dimmed, full-screen backdrop. The backdrop is
 * rendered before the card and so lies beneath it, which keeps taps on the card from closing it.
 * Visibility belongs to the parent.
 */
import { type ReactNode, useRef } from 'react';
import { Modal, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { cornerRadius, useColors } from '../theme.tsx';
import { useKeptFocus } from './keptFocus.ts';

interface ModalCardProps {
  visible: boolean;
  label?: string;
  /**
   * Only a request, from a tap outside or the system's back action: the card stays until the
   * parent changes `visible`.
   */
  onClose(): void;
  /** For a different size or border. */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A card in the middle of the dimmed screen. A tap outside closes it. */
export function ModalCard({ visible, label, onClose, style, children }: ModalCardProps) {
  const colors = useColors();
  return (
    <Modal transparent visible={visible} aria-label={label} animationType="fade" onRequestClose={onClose}>
      <View style={styles.frame}>
        <Pressable style={[StyleSheet.absoluteFill, styles.backdrop]} onPress={onClose} tabIndex={-1} />
        <ModalContent
          style={[styles.card, { backgroundColor: colors.card, borderColor: colors.border }, style]}
        >
          {children}
        </ModalContent>
      </View>
    </Modal>
  );
}

/**
 * A component of its own so that useKeptFocus mounts and unmounts with the modal's content, and
 * not with ModalCard, which can stay mounted while hidden.
 */
function ModalContent({ style, children }: Pick<ModalCardProps, 'style' | 'children'>) {
  const card = useRef<View>(null);
  useKeptFocus(card);
  return (
    <View ref={card} style={style}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 28 },
  backdrop: { backgroundColor: '#00000066' },
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '70%',
    borderWidth: 1,
    borderRadius: cornerRadius.card,
    overflow: 'hidden',
  },
});
