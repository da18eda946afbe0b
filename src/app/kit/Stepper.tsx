/*
 * Shows a number between a minus and a plus button. It keeps no state: each render works out the
 * next lower and higher value within the limits. These two decide whether a button is disabled,
 * and they are what it passes to `onChange`. The number changes once the caller passes the new
 * value back.
 */
import { Pressable, StyleSheet, Text } from 'react-native';
import { withUnit } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { textSize, useColors } from '../theme.tsx';
import { Row } from './layout.tsx';
import { TouchArea } from './TouchArea.tsx';
import { Words } from './Words.tsx';

interface StepperProps {
  value: number;
  onChange(value: number): void;
  min?: number;
  max?: number;
  step?: number;
  unit?: string;
  disabled?: boolean;
  /** What the number sets. */
  accessibilityLabel: string;
}

/** A number between two buttons that decrease and increase it. */
export function Stepper(props: StepperProps) {
  const { value, onChange, min = 0, max = 100, step = 1, unit, disabled = false, accessibilityLabel } = props;
  // The last step may be shorter than the others: with a `min` of 0 and a `step` of 5, 3 goes to
  // 0. At `min` the result equals the value, which disables the button.
  const less = Math.max(min, value - step);
  // A value beyond the range can only move back towards it. With a `max` of 100 and a `step` of 1,
  // 120 gives 100 here, which isn't more than 120, so plus is disabled, while minus leads to 119.
  const more = Math.min(max, value + step);
  return (
    <Row wrap={false} gap={4} role="group" aria-label={accessibilityLabel}>
      <StepButton
        sign="−"
        label={either('Less', 'Moins')}
        disabled={disabled || less >= value}
        onPress={() => onChange(less)}
      />
      <Words as="strong" align="center" tabular live style={styles.value}>
        {withUnit(String(value), unit)}
      </Words>
      <StepButton
        sign="+"
        label={either('More', 'Plus')}
        disabled={disabled || more <= value}
        onPress={() => onChange(more)}
      />
    </Row>
  );
}

interface StepButtonProps {
  sign: string;
  label: string;
  disabled: boolean;
  onPress(): void;
}

/**
 * The sign is only for the eye, as screen readers read `label` instead. A disabled button ignores
 * hovering, so it doesn't look as if it could be pressed.
 */
function StepButton({ sign, label, disabled, onPress }: StepButtonProps) {
  const colors = useColors();
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.button,
        {
          borderColor: colors.mutedText,
          backgroundColor: hovered && !disabled ? colors.cardNested : colors.card,
        },
        disabled && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      <TouchArea x={4} y={4} />
      <Text style={[styles.sign, { color: colors.text }]}>{sign}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  value: { minWidth: 56 },
  button: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 18,
  },
  disabled: { opacity: 0.4 },
  pressed: { opacity: 0.7 },
  sign: { fontSize: textSize.title, lineHeight: 22, fontWeight: '600' },
});
