import { StyleSheet, Text, View } from 'react-native';
import { Button } from '../../../app/kit/Button.tsx';
import { textSize, useColors } from '../../../app/theme.tsx';
import { either } from '../../../base/language.ts';

interface ConnectionRowProps {
  name: string;
  status: string;
  connected: boolean;
  /** Whether the dot shows it as at work; as connected when not given. */
  isLit?: boolean;
  connectLabel?: string;
  onPress(): void;
}

/** An outside service or device: whether it is connected, and the way to its dialog. */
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
    <View style={styles.row}>
      <View style={[styles.dot, { backgroundColor: isLit ? colors.success : colors.mutedText }]} />
      <Text numberOfLines={2} style={[styles.name, { color: colors.text }]}>
        {name}
        <Text style={{ color: colors.mutedText }}> · {status}</Text>
      </Text>
      <Button
        label={action}
        accessibilityLabel={`${action} ${name}`}
        variant="outline"
        grow={false}
        style={styles.action}
        onPress={onPress}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  // Where the page is zoomed in, the button goes below rather than cut the name.
  name: { flexGrow: 1, flexShrink: 1, flexBasis: 110, fontSize: textSize.body },
  // On a narrow phone the state needs the room.
  action: { paddingHorizontal: 12 },
});
