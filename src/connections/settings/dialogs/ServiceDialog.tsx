import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { BottomSheet } from '../../../app/kit/BottomSheet.tsx';
import { Button } from '../../../app/kit/Button.tsx';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useV3Theme, v3Spacing, v3Type } from '../../../app/theme.tsx';
import { ButtonRow } from '../SettingsCard.tsx';

interface ServiceDialogProps {
  visible: boolean;
  title: string;
  onClose(): void;
  children: ReactNode;
}

/** The sheet of one outside service. */
export function ServiceDialog({ visible, title, onClose, children }: ServiceDialogProps) {
  const colors = useV3Theme();
  return (
    <BottomSheet visible={visible} label={title} onClose={onClose}>
      <Text role="heading" aria-level={2} style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      {children}
      <View style={styles.close}>
        <Button variant="text" label={t.closeBtn} onPress={onClose} />
      </View>
    </BottomSheet>
  );
}

/** The field for the key that a service gave to the user. */
export const KeyField = ({ value, onChange }: { value: string; onChange(text: string): void }) => (
  <FieldRow
    icon="key"
    value={value}
    onChangeText={onChange}
    placeholder={t.apiKeyPlaceholder}
    accessibilityLabel={t.apiKey}
    secureTextEntry
    autoCapitalize="none"
    autoCorrect={false}
  />
);

interface SaveButtonsProps {
  saving: boolean;
  onSave(): void;
  /** Absent while nothing is stored. */
  onDelete?: () => void;
}

export const SaveButtons = ({ saving, onSave, onDelete }: SaveButtonsProps) => (
  <ButtonRow>
    <Button label={t.saveBtn} loading={saving} onPress={onSave} />
    {onDelete && (
      <Button
        label={t.deleteBtn}
        icon="delete"
        variant="outline"
        tone="alert"
        grow={false}
        onPress={onDelete}
      />
    )}
  </ButtonRow>
);

/** What a service answered, to read and to copy. */
export function StatusText({ children }: { children: string }) {
  const colors = useV3Theme();
  if (!children) return null;
  return (
    <Text selectable role="status" style={[styles.status, { color: colors.text }]}>
      {children}
    </Text>
  );
}

/** Where the service shows its key: bold like a link, though it can't be tapped. */
export function KeyHint({ hint, place }: { hint: string; place: string }) {
  const colors = useV3Theme();
  return (
    <Text style={[styles.hint, { color: colors.mutedText }]}>
      {hint}
      <Text style={{ fontWeight: '700', color: colors.text }}>{place}</Text>
    </Text>
  );
}

const styles = StyleSheet.create({
  title: { fontSize: v3Type.title, fontWeight: '700' },
  close: { marginTop: v3Spacing.medium },
  status: { fontSize: v3Type.body, lineHeight: 19, marginTop: 12 },
  hint: { fontSize: v3Type.body, lineHeight: 19, marginTop: v3Spacing.small },
});
