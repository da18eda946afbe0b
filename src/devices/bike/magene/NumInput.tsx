import { useState } from 'react';
import { View } from 'react-native';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { typedMinutes, typedNumber } from '../../../base/figures.ts';

interface NumInputProps {
  label: string;
  unit?: string;
  value: number;
  /** Called with a number above 0 when the user leaves the field. May store a different number. */
  onChange(value: number): void;
}

export function NumInput({ label, unit, value, onChange }: NumInputProps) {
  /** What the user is typing. While it is null, the field shows the value. */
  const [text, setText] = useState<string | null>(null);
  const finish = () => {
    const typed = (unit === 'min' ? typedMinutes : typedNumber)(text ?? '');
    setText(null);
    if (Number.isFinite(typed) && typed > 0) onChange(typed);
  };
  return (
    <View style={{ width: 130 }}>
      <FieldRow
        accessibilityLabel={label}
        unit={unit}
        inputMode="decimal"
        value={text ?? String(value)}
        onChangeText={setText}
        onBlur={finish}
      />
    </View>
  );
}
