/*
 * Stores, replaces or deletes the user's Runalyze key. `useKeeping` does the writing and confirms
 * it, and `kept` decides whether the delete button and the stored note show.
 */
import { useEffect, useState } from 'react';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { showAlert } from '../../../phone/dialogs.ts';
import { removeRunalyzeApiKey, saveRunalyzeApiKey } from '../../../services/runalyzeClient.ts';
import {
  type KeptDialogProps,
  KeyField,
  KeyHint,
  SaveButtons,
  ServiceDialog,
  useKeeping,
} from './ServiceDialog.tsx';

export function RunalyzeDialog({ visible, onClose, kept, onKept }: KeptDialogProps<string | null>) {
  const [key, setKey] = useState('');
  const [saving, keep] = useKeeping(onKept);
  // Refills the field whenever the stored key changes, and empties it after a deletion. What was
  // typed but not saved is lost then.
  useEffect(() => setKey(kept ?? ''), [kept]);

  const onSave = () => {
    // A key of only spaces ends up empty and is rejected here, before anything is written.
    const trimmed = key.trim();
    if (!trimmed) {
      showAlert(t.emptyKey, t.emptyKeyMsg);
      return;
    }
    keep(trimmed, () => saveRunalyzeApiKey(trimmed), t.keySaved);
  };
  const onDelete = () => keep(null, removeRunalyzeApiKey, t.keyDeleted);

  return (
    <ServiceDialog visible={visible} title={t.runalyzeSection} onClose={onClose}>
      <Words tone="muted">{t.runalyzeDesc}</Words>
      <KeyHint hint={t.runalyzeApiHint} place={t.runalyzeApiLink} />
      <KeyField value={key} onChange={setKey} />
      <SaveButtons saving={saving} onSave={onSave} onDelete={kept ? onDelete : undefined} />
      {kept && <StatusLine text={t.keyStored} />}
    </ServiceDialog>
  );
}
