import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { typedNumber } from '../../../base/figures.ts';

interface NumInputProps {
  label: string;
  unit?: string;
  value: number;
  /** Hears of a number above 0 once it is typed to its end. */
  onChange(value: number): void;
}

export function NumInput({ label, unit, value, onChange }: NumInputProps) {
  const [text, setText] = useState(String(value));
  useEffect(() => setText(String(value)), [value]);
  const finish = () => {
    const typed = typedNumber(text);
    if (Number.isFinite(typed) && typed > 0) onChange(typed);
    // The device may take another number than the one that was typed.
    setText(String(value));
  };
  return (
    <View style={{ width: 130 }}>
      <FieldRow
        accessibilityLabel={label}
        unit={unit}
        inputMode="decimal"
        value={text}
        onChangeText={setText}
        onBlur={finish}
        onSubmitEditing={finish}
      />
    </View>
  );
}
