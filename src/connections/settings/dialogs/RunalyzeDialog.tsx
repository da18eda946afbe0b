import { useEffect, useState } from 'react';
import { showError } from '../../../app/errors.ts';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useBusy } from '../../../app/useBusy.ts';
import { showAlert } from '../../../phone/dialogs.ts';
import { removeRunalyzeApiKey, saveRunalyzeApiKey } from '../../../services/runalyzeClient.ts';
import { KeyField, KeyHint, SaveButtons, ServiceDialog } from './ServiceDialog.tsx';

interface RunalyzeDialogProps {
  visible: boolean;
  onClose(): void;
  storedKey: string | null;
  onStoredKey(key: string | null): void;
}

export function RunalyzeDialog({ visible, onClose, storedKey, onStoredKey }: RunalyzeDialogProps) {
  const [key, setKey] = useState('');
  const [saving, save] = useBusy();
  useEffect(() => setKey(storedKey ?? ''), [storedKey]);

  const onSave = () => {
    const trimmed = key.trim();
    if (!trimmed) {
      showAlert(t.emptyKey, t.emptyKeyMsg);
      return;
    }
    save(async () => {
      await saveRunalyzeApiKey(trimmed);
      onStoredKey(trimmed);
      showAlert(t.savedOk, t.keySaved);
    }).catch(showError);
  };
  const onDelete = () =>
    save(async () => {
      await removeRunalyzeApiKey();
      onStoredKey(null);
      showAlert(t.deleted, t.keyDeleted);
    }).catch(showError);

  return (
    <ServiceDialog visible={visible} title={t.runalyzeSection} onClose={onClose}>
      <Words tone="muted">{t.runalyzeDesc}</Words>
      <KeyHint hint={t.runalyzeApiHint} place={t.runalyzeApiLink} />
      <KeyField value={key} onChange={setKey} />
      <SaveButtons saving={saving} onSave={onSave} onDelete={storedKey ? onDelete : undefined} />
      {storedKey && <StatusLine text={t.keyStored} />}
    </ServiceDialog>
  );
}
