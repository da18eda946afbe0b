import { Button } from '../app/kit/Button.tsx';

interface ItemButtonProps {
  label: string;
  /** The name of what it is for. */
  of: string;
  tone?: 'alert';
  loading?: boolean;
  disabled?: boolean;
  onPress(): void;
}

/** One of several small buttons of a listed route or place. */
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
