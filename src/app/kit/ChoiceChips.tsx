import { Row } from './layout.tsx';
import { PickChip } from './PickChip.tsx';

interface ChoiceChipsProps<T> {
  /** What is chosen here. */
  label: string;
  choices: readonly { value: T; label: string }[];
  value: NoInfer<T> | null;
  onChoose(value: NoInfer<T>): void;
}

/** A few short choices side by side, the current one highlighted. */
export const ChoiceChips = <T extends string | number | boolean>(props: ChoiceChipsProps<T>) => (
  <Row role="radiogroup" aria-label={props.label}>
    {props.choices.map(({ value, label }) => (
      <PickChip
        key={String(value)}
        role="radio"
        label={label}
        picked={value === props.value}
        onPress={() => props.onChoose(value)}
      />
    ))}
  </Row>
);
