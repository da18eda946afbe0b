/*
 * Draws a horizontal slider whose value the caller keeps. Touches and arrow keys both end in
 * `choose`, which limits the value and reports it through `onChange` only if it changed. The knob
 * moves when the new `value` comes back as a prop. Between renders, `last` holds the latest choice
 * and `width` the measured size that turns a finger's position into a value.
 */
import { useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { useColors } from '../theme.tsx';

interface SliderProps {
  value: number;
  min: number;
  max: number;
  step: number;
  onChange(value: number): void;
  /** What the slider sets. */
  accessibilityLabel: string;
  /** The value in words. */
  valueText?: string;
}

/** A knob on a line: drag it, tap the line, or use the arrow keys. The coloured part starts at 0. */
export function Slider({ value, min, max, step, onChange, accessibilityLabel, valueText }: SliderProps) {
  const colors = useColors();
  const width = useRef(1);
  const last = useRef(value);
  // Each render returns to the caller's value, even if it isn't the one chosen last.
  last.current = value;
  // The place of a number in the range, from 0 to 1. `max` must be greater than `min`, or this
  // divides by zero.
  const partOf = (number: number) => (Math.min(max, Math.max(min, number)) - min) / (max - min);
  const choose = (next: number) => {
    const allowed = Math.min(max, Math.max(min, next));
    // A drag sends many events within the same step. Only a real change gets through.
    if (allowed === last.current) return;
    last.current = allowed;
    onChange(allowed);
  };
  const follow = ({ nativeEvent }: GestureResponderEvent) => {
    // The centre of the knob stays half a knob away from both edges. With a width of 224 it can
    // travel 200, so a touch at 64 gives (64 - 12) / 200 = 0.26.
    const part = (nativeEvent.locationX - KNOB / 2) / (width.current - KNOB);
    // Snaps to multiples of `step` counted from 0, not from `min`. For 0 to 100 in steps of 10, a
    // part of 0.26 becomes 26 and then 30.
    choose(Math.round((min + part * (max - min)) / step) * step);
  };
  // Sorted because the value may lie below 0. For -10 to 10 and a value of -5, the parts 0.5 and
  // 0.25 become 0.25 and 0.5. If 0 is outside the range, the colour starts at the nearer end.
  const [from, to] = [partOf(0), partOf(value)].sort((a, b) => a - b) as [number, number];
  const percent = (part: number) => `${part * 100}%` as const;
  return (
    <View
      role="slider"
      tabIndex={0}
      aria-label={accessibilityLabel}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={value}
      aria-valuetext={valueText}
      onLayout={({ nativeEvent }) => {
        width.current = nativeEvent.layout.width;
      }}
      onStartShouldSetResponder={() => true}
      onMoveShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={follow}
      onResponderMove={follow}
      {...{
        onKeyDown(event: { key: string; preventDefault(): void }) {
          const change = KEYS.get(event.key);
          // Other keys, such as Tab, keep their usual effect.
          if (!change) return;
          event.preventDefault();
          // Starts from `last`, so a second key press before the next render adds to the first.
          choose(last.current + change * step);
        },
      }}
      style={styles.area}
    >
      <View style={styles.line} pointerEvents="none">
        <View style={[styles.bar, { backgroundColor: colors.borderStrong }]} />
        <View
          style={[
            styles.bar,
            { left: percent(from), right: percent(1 - to), backgroundColor: colors.primary },
          ]}
        />
        <View
          style={[
            styles.knob,
            { left: percent(partOf(value)), backgroundColor: colors.card, borderColor: colors.primary },
          ]}
        />
      </View>
    </View>
  );
}

const KNOB = 24;
const KEYS = new Map([
  ['ArrowLeft', -1],
  ['ArrowDown', -1],
  ['ArrowRight', 1],
  ['ArrowUp', 1],
]);

const styles = StyleSheet.create({
  // Moving a finger up or down still scrolls the page.
  area: { flex: 1, height: 44, justifyContent: 'center', touchAction: 'pan-y', cursor: 'pointer' },
  line: { height: KNOB, marginHorizontal: KNOB / 2, justifyContent: 'center' },
  bar: { position: 'absolute', left: 0, right: 0, height: 4, borderRadius: 2 },
  knob: {
    position: 'absolute',
    width: KNOB,
    height: KNOB,
    marginLeft: -KNOB / 2,
    borderWidth: 2,
    borderRadius: KNOB / 2,
  },
});
