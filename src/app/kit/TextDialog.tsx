/*
 * Asks for one text in a dialog with a single field. What the user types stays in local state
 * until `finish` hands it over, whether that is called by the dialog or by submitting the field.
 */
import { useState } from 'react';
import { either } from '../../base/language.ts';
import { Dialog } from './Dialog.tsx';
import { FieldRow } from './FieldRow.tsx';

/** Asks for a name or a number. */
export interface TextQuestion {
  title: string;
  value: string;
  isNumber?: boolean;
  /**
   * Gets the text as typed, even if `isNumber` is set. That only changes the keyboard and the
   * placeholder, so the caller has to convert and check it.
   */
  onOk(text: string): void;
}

export function TextDialog({ title, value, isNumber, onOk, onClose }: TextQuestion & { onClose(): void }) {
  // `value` only fills the field at the start. A later change of the prop doesn't replace what was
  // typed.
  const [text, setText] = useState(value);
  const finish = () => {
    // Closes first, so that if `onOk` opens another question in the same place, this call doesn't
    // close it.
    onClose();
    onOk(text);
  };
  return (
    <Dialog title={title} onClose={onClose} onOk={finish}>
      <FieldRow
        autoFocus
        selectTextOnFocus
        accessibilityLabel={title}
        placeholder={isNumber ? undefined : either('Name', 'Nom')}
        value={text}
        inputMode={isNumber ? 'decimal' : 'text'}
        onChangeText={setText}
        onSubmitEditing={finish}
      />
    </Dialog>
  );
}
