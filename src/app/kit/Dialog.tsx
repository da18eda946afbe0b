/*
 * Lays out a title, scrolling fields and two text buttons inside a ModalCard that is visible for
 * as long as this component is rendered. It keeps no state, so the parent opens it by rendering it
 * and closes it by no longer doing so. Pressing OK only calls its handler.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { t } from '../texts/texts.ts';
import { spacing } from '../theme.tsx';
import { Button } from './Button.tsx';
import { ModalCard } from './ModalCard.tsx';
import { Words } from './Words.tsx';

interface DialogProps {
  title: string;
  onClose(): void;
  onOk(): void;
  okLabel?: string;
  /**
   * Puts a spinner on the OK button and blocks it. The other button and a tap outside still work.
   */
  busy?: boolean;
  /** The less prominent button next to "OK"; "Cancel" by default. */
  other?: { label: string; onPress(): void };
  children: ReactNode;
}

/** A small form over the screen. */
export function Dialog(props: DialogProps) {
  const { title, onClose, onOk, okLabel = 'OK', busy = false, other, children } = props;
  // With `other` given, its handler replaces onClose on the left button, so that press closes the
  // dialog only if the handler does. A tap outside still calls onClose.
  const { label, onPress } = other ?? { label: t.cancel, onPress: onClose };
  return (
    <ModalCard visible label={title} onClose={onClose} style={styles.card}>
      <View style={styles.body}>
        <Words as="heading" level={2}>
          {title}
        </Words>
        {/* A keyboard leaves little height, so only the fields scroll and the buttons stay visible. */}
        <ScrollView
          style={styles.content}
          contentContainerStyle={styles.fields}
          keyboardShouldPersistTaps="handled"
        >
          {children}
        </ScrollView>
        <View style={styles.buttons}>
          <Button label={label} variant="text" tone="muted" grow={false} onPress={onPress} />
          <Button label={okLabel} variant="text" tone="primary" grow={false} loading={busy} onPress={onOk} />
        </View>
      </View>
    </ModalCard>
  );
}

/**
 * The card's maxHeight replaces ModalCard's 70%.
 */
const styles = StyleSheet.create({
  card: { maxHeight: '100%' },
  body: { flexShrink: 1, gap: 14, padding: spacing.medium },
  content: { flexGrow: 0, maxHeight: 380 },
  fields: { gap: 14 },
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: 8, marginRight: -8, marginBottom: -6 },
});
