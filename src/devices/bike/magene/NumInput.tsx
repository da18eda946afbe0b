import { useState } from 'react';
import { View } from 'react-native';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { typedMinutes, typedNumber } from '../../../base/figures.ts';

interface NumInputProps {
  label: string;
  unit?: string;
  value: number;
  /** Hears of a number above 0 once the field is left, and may take another one. */
  onChange(value: number): void;
}

export function NumInput({ label, unit, value, onChange }: NumInputProps) {
  /** None while nobody types: then the field shows the value. */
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
