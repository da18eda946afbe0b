import { useState } from 'react';
import { View } from 'react-native';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { asTyped, fmtClock, typedMinutes, typedPlainly } from '../../base/figures.ts';

interface NumberFieldProps {
  label: string;
  value: number;
  /** Minutes are typed and shown as a clock has them, too. */
  isMinutes?: boolean;
  /** Hears of each number as it is typed; the text may be half of one. */
  onChange(value: number): void;
}

export function NumberField({ label, value, isMinutes = false, onChange }: NumberFieldProps) {
  const shown = isMinutes && !Number.isInteger(value) ? fmtClock(60 * value) : asTyped(value);
  const [typed, setTyped] = useState({ text: shown, value });
  const change = (next: string) => {
    const number = isMinutes ? typedMinutes(next) : typedPlainly(next);
    const isNumber = Number.isFinite(number);
    setTyped({ text: next, value: isNumber ? number : value });
    if (isNumber) onChange(number);
  };
  const text = typed.value === value ? typed.text : shown;
  return (
    <View style={{ width: Math.max(56, 28 + 9 * text.length) }}>
      <FieldRow
        accessibilityLabel={label}
        inputMode={isMinutes ? 'text' : 'decimal'}
        value={text}
        onChangeText={change}
        onBlur={() => setTyped({ text: shown, value })}
        style={{ textAlign: 'center' }}
      />
    </View>
  );
}
