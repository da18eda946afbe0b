/*
 * Draws one chip for each choice in a wrapping row and reports presses through onChoose; it keeps
 * no state, so the highlight moves only when the parent passes a new value.
 */
import { StyleSheet, View } from 'react-native';
import { PickChip } from '../../../app/kit/PickChip.tsx';

interface ChoiceChipsProps<T> {
  /**
   * Names the group for screen readers; it isn't drawn.
   */
  label: string;
  /**
   * The values must differ as text, because String(value) is the React key: true and 'true' would
   * clash.
   */
  choices: readonly { value: T; label: string }[];
  value: T;
  onChoose(value: T): void;
}

/** A few short choices side by side, the current one highlighted. */
export const ChoiceChips = <T extends string | boolean>(props: ChoiceChipsProps<T>) => (
  <View role="radiogroup" aria-label={props.label} style={styles.chips}>
    {props.choices.map(({ value, label }) => (
      <PickChip
        key={String(value)}
        role="radio"
        label={label}
        picked={value === props.value}
        onPress={() => props.onChoose(value)}
      />
    ))}
  </View>
);

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 10 },
});
