import { useState } from 'react';
import { View } from 'react-native';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { typedNumber } from '../../base/figures.ts';

interface NumberFieldProps {
  label: string;
  value: number;
  /** Hears of each number as it is typed; the text may be half of one. */
  onChange(value: number): void;
}

export function NumberField({ label, value, onChange }: NumberFieldProps) {
  const [typed, setTyped] = useState({ text: String(value), value });
  const change = (next: string) => {
    const number = typedNumber(next);
    const isNumber = Number.isFinite(number);
    setTyped({ text: next, value: isNumber ? number : value });
    if (isNumber) onChange(number);
  };
  const text = typed.value === value ? typed.text : String(value);
  return (
    <View style={{ width: Math.max(56, 28 + 9 * text.length) }}>
      <FieldRow
        accessibilityLabel={label}
        inputMode="decimal"
        value={text}
        onChangeText={change}
        onBlur={() => setTyped({ text: String(value), value })}
        style={{ textAlign: 'center' }}
      />
    </View>
  );
}
