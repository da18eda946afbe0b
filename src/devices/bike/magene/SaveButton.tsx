/*
 * Shows one of three labels for a save, and can be pressed only when there are changes and nothing
 * else disables it.
 */
import { Button } from '../../../app/kit/Button.tsx';
import { either } from '../../../base/language.ts';

interface SaveButtonProps {
  isSaving: boolean;
  hasChanges: boolean;
  disabled: boolean;
  onPress(): void;
}

export function SaveButton({ isSaving, hasChanges, disabled, onPress }: SaveButtonProps) {
  // Saving goes first, so its label stays whether or not changes remain.
  const label = isSaving
    ? either('Saving…', 'Enregistrement…')
    : hasChanges
      ? either('Save to C406', 'Enregistrer sur le C406')
      : either('No changes', 'Aucun changement');
  return <Button icon="check" label={label} disabled={disabled || !hasChanges} onPress={onPress} />;
}
