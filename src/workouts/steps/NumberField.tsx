import { useState } from 'react';
import { View } from 'react-native';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { asTyped, fmtClock, typedMinutes, typedPlainly, typedSeconds } from '../../base/figures.ts';

interface NumberFieldProps {
  label: string;
  value: number;
  /** Durations may be typed as people write them: "4:30", "2h30". An unreadable one gives NaN. */
  unit?: 'min' | 's';
  /**
   * The placeholder of an empty field, which then means 0. Without a placeholder, an empty field keeps its earlier
   * value.
   */
  whenEmpty?: string;
  /** Called for each number while it is being typed, so it may be incomplete. */
  onChange(value: number): void;
}

export function NumberField({ label, value, unit, whenEmpty, onChange }: NumberFieldProps) {
  const written = unit === 'min' && !Number.isInteger(value) ? fmtClock(60 * value) : asTyped(value);
  const shown = whenEmpty && value === 0 ? '' : written;
  const [typed, setTyped] = useState({ text: shown, value, before: value });
  const isOwn = Object.is(typed.value, value);
  const change = (text: string) => {
    const before = isOwn ? typed.before : value;
    const read = { min: typedMinutes, s: typedSeconds, plain: typedPlainly }[unit ?? 'plain'];
    const number = whenEmpty && !text.trim() ? 0 : read(text);
    const next = Number.isNaN(number) && !(unit && text.trim()) ? before : number;
    setTyped({ text, value: next, before });
    if (!Object.is(next, value)) onChange(next);
  };
  const text = isOwn ? typed.text : shown;
  const lettersWidth = useGrown(Math.max(28, 9 * text.length));
  return (
    <View style={{ width: 28 + lettersWidth }}>
      <FieldRow
        accessibilityLabel={label}
        inputMode={unit ? 'text' : 'decimal'}
        value={text}
        placeholder={whenEmpty}
        onChangeText={change}
        onBlur={() => !Number.isNaN(value) && setTyped({ text: shown, value, before: value })}
        style={{ textAlign: 'center' }}
      />
    </View>
  );
}
