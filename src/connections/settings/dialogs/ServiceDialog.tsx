import type { ReactNode } from 'react';
import { showError } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { TitledSheet } from '../../../app/kit/TitledSheet.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useBusy } from '../../../app/useBusy.ts';
import { showAlert } from '../../../phone/dialogs.ts';

/** The props of each service's dialog. `kept` is the stored account or key. */
export interface KeptDialogProps<T> {
  visible: boolean;
  onClose(): void;
  kept: T;
  onKept(kept: T): void;
}

interface ServiceDialogProps {
  visible: boolean;
  title: string;
  onClose(): void;
  children: ReactNode;
}

/** The dialog of one outside service. */
export function ServiceDialog({ visible, title, onClose, children }: ServiceDialogProps) {
  return (
    <TitledSheet visible={visible} title={title} onClose={onClose}>
      {children}
      <Button variant="text" label={t.closeBtn} onPress={onClose} />
    </TitledSheet>
  );
}

/** Returns a function that stores an account or a key, or deletes it when given null, and then confirms that. */
export function useKeeping<T>(onKept: (value: T | null) => void) {
  const [saving, run] = useBusy();
  const keep = (value: T | null, store: () => Promise<void>, message: string) =>
    run(async () => {
      await store();
      onKept(value);
      showAlert(value ? t.savedOk : t.deleted, message);
    }).catch(showError);
  return [saving, keep] as const;
}

/** The field for the user's key to a service. */
export const KeyField = ({ value, onChange }: { value: string; onChange(text: string): void }) => (
  <FieldRow
    icon="key"
    value={value}
    onChangeText={onChange}
    placeholder={t.apiKeyPlaceholder}
    accessibilityLabel={t.apiKey}
    secureTextEntry
  />
);

interface SaveButtonsProps {
  saving: boolean;
  disabled?: boolean;
  onSave(): void;
  /** Absent while nothing is stored. */
  onDelete?: () => void;
}

export const SaveButtons = ({ saving, disabled, onSave, onDelete }: SaveButtonsProps) => (
  <Row>
    <Button label={t.saveBtn} loading={saving} disabled={disabled} onPress={onSave} />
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
  </Row>
);

/** A service's answer as text that can be selected and copied. */
export const StatusText = ({ children }: { children: string }) =>
  children ? (
    <Words selectable live>
      {children}
    </Words>
  ) : null;

/** Says where to find the key on the service's site. The place is bold, but it isn't a link. */
export const KeyHint = ({ hint, place }: { hint: string; place: string }) => (
  <Words tone="muted">
    {hint}
    <Words style={{ fontWeight: '700' }}>{place}</Words>
  </Words>
);
