/*
 * Asks for one line of text, kept here until "OK" or the Enter key hands it over.
 */
import { useState } from 'react';
import { Dialog, DialogField } from './Dialog.tsx';
import type { TextQuestion } from './gearDialogs.ts';

export function TextDialog({ title, value, isNumber, onOk, onClose }: TextQuestion & { onClose(): void }) {
  const [text, setText] = useState(value);
  // Closes before answering, so `onOk` runs with this dialog already dismissed. It gets a string
  // even for numbers.
  const finish = () => {
    onClose();
    onOk(text);
  };
  return (
    <Dialog title={title} onClose={onClose} onOk={finish}>
      <DialogField
        autoFocus
        selectTextOnFocus
        label={title}
        value={text}
        inputMode={isNumber ? 'decimal' : 'text'}
        onChangeText={setText}
        onSubmitEditing={finish}
      />
    </Dialog>
  );
}
