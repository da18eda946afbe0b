import { Button } from '../app/kit/Button.tsx';

interface ItemButtonProps {
  label: string;
  /** The name of the route or place that it is for. */
  of: string;
  tone?: 'alert';
  loading?: boolean;
  disabled?: boolean;
  onPress(): void;
}

/** A small button next to a route or place in a list. */
export const ItemButton = ({ label, of, ...button }: ItemButtonProps) => (
  <Button
    {...button}
    variant="outline"
    grow={false}
    label={label}
    accessibilityLabel={`${label} ${of}`}
    style={{ paddingHorizontal: 12 }}
  />
);
