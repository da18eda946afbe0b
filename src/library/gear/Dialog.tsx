/*
 * Gives the gear dialogs a common frame: a title, content that scrolls and a row of two buttons,
 * with a text field to match. `Dialog` holds no state and leaves it to the caller to close it, so
 * pressing "OK" runs `onOk` and nothing else. `DialogField` remembers just whether it has the
 * focus; its text belongs to the caller.
 */
import { type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { ModalCard } from '../../app/kit/ModalCard.tsx';
import { t } from '../../app/texts/texts.ts';
import { useV3Theme, v3Radius, v3Spacing, v3Type } from '../../app/theme.tsx';

interface DialogProps {
  title: string;
  onClose(): void;
  onOk(): void;
  busy?: boolean;
  /** The quiet button beside "OK": "Cancel" when not given. */
  other?: { label: string; onPress(): void };
  children: ReactNode;
}

/**
 * The card is permanently `visible`, so a caller shows the dialog by rendering it and hides it by
 * rendering it no more.
 */
export function Dialog({ title, onClose, onOk, busy = false, other, children }: DialogProps) {
  const colors = useV3Theme();
  // Label and action are replaced together: a caller that gives `other` has no "Cancel" button,
  // and `onClose` is then left to the card.
  const { label, onPress } = other ?? { label: t.cancel, onPress: onClose };
  return (
    <ModalCard visible label={title} borderColor={colors.border} onClose={onClose} style={styles.card}>
      <View style={styles.body}>
        <Text role="heading" aria-level={2} style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        {/* Over a keyboard little height is left: the buttons stay in sight. */}
        <ScrollView
          style={styles.content}
          contentContainerStyle={styles.fields}
          keyboardShouldPersistTaps="handled"
        >
          {children}
        </ScrollView>
        <View style={styles.buttons}>
          <Button label={label} variant="text" tone="muted" grow={false} onPress={onPress} />
          <Button label="OK" variant="text" tone="primary" grow={false} loading={busy} onPress={onOk} />
        </View>
      </View>
    </ModalCard>
  );
}

/**
 * The remaining props are spread last and so win over those set here; an `onFocus` or `onBlur`
 * from a caller would replace the handlers that colour the border. `style` is taken out first, so
 * that it is merged instead.
 */
export function DialogField({ label, style, ...field }: TextInputProps & { label: string }) {
  const colors = useV3Theme();
  const [focused, setFocused] = useState(false);
  return (
    <TextInput
      aria-label={label}
      placeholderTextColor={colors.mutedText}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[
        styles.field,
        {
          color: colors.text,
          borderColor: focused ? colors.primary : colors.borderStrong,
          backgroundColor: colors.surface,
          // The border shows the focus.
          outlineWidth: 0,
        },
        style,
      ]}
      {...field}
    />
  );
}

const styles = StyleSheet.create({
  card: { maxHeight: '100%' },
  body: { flexShrink: 1, gap: 14, padding: v3Spacing.medium },
  content: { flexGrow: 0, maxHeight: 380 },
  fields: { gap: 14 },
  title: { fontSize: v3Type.heading, fontWeight: '700' },
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: 8, marginRight: -8, marginBottom: -6 },
  field: {
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: v3Radius.small,
    fontSize: v3Type.subtitle,
  },
});
