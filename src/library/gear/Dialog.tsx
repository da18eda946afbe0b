import { type ReactNode, useState } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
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

export function Dialog({ title, onClose, onOk, busy = false, other, children }: DialogProps) {
  const colors = useV3Theme();
  const { label, onPress } = other ?? { label: t.cancel, onPress: onClose };
  return (
    <ModalCard visible label={title} borderColor={colors.border} onClose={onClose}>
      <View style={styles.body}>
        <Text role="heading" aria-level={2} style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        {children}
        <View style={styles.buttons}>
          <Button label={label} variant="text" grow={false} onPress={onPress} />
          <Button label="OK" grow={false} loading={busy} onPress={onOk} />
        </View>
      </View>
    </ModalCard>
  );
}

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
        },
        style,
      ]}
      {...field}
    />
  );
}

const styles = StyleSheet.create({
  body: { flexShrink: 1, gap: 14, padding: v3Spacing.medium },
  title: { fontSize: v3Type.heading, fontWeight: '700' },
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: 8 },
  field: {
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: v3Radius.small,
    fontSize: v3Type.subtitle,
    // The border shows the focus.
    outlineStyle: 'none' as 'solid',
  },
});
