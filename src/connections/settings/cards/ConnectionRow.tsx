import { Button } from '../../../app/kit/Button.tsx';
import { ListRow } from '../../../app/kit/ListRow.tsx';
import { useColors } from '../../../app/theme.tsx';
import { either } from '../../../base/language.ts';

interface ConnectionRowProps {
  name: string;
  status: string;
  connected: boolean;
  /** Whether the dot is green; the same as `connected` by default. */
  isLit?: boolean;
  connectLabel?: string;
  onPress(): void;
}

/** Shows whether an outside service or device is connected, with a button that opens its dialog. */
export function ConnectionRow(props: ConnectionRowProps) {
  const {
    name,
    status,
    connected,
    isLit = connected,
    connectLabel = either('Set up', 'Configurer'),
    onPress,
  } = props;
  const colors = useColors();
  const action = connected ? either('Manage', 'Gérer') : connectLabel;
  return (
    <ListRow dot={isLit ? colors.success : colors.mutedText} title={`${name} · ${status}`}>
      <Button
        label={action}
        accessibilityLabel={`${action} ${name}`}
        variant="outline"
        grow={false}
        onPress={onPress}
      />
    </ListRow>
  );
}
