/*
 * Draws a short label, with an icon if given, on a pale tint of its own text colour.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { textSize, useColors } from '../theme.tsx';

interface ChipProps {
  label: string;
  icon?: IconName;
}

/** A fact in a few words. Green with the icon "check". */
export function Chip({ label, icon }: ChipProps) {
  const colors = useColors();
  // Colours icon, label and background alike. The background appends 1F as alpha (31 of 255, about
  // 12%), which needs a six-digit hex colour from the palette.
  const color = icon === 'check' ? colors.success : colors.mutedText;
  return (
    <View style={[styles.chip, { backgroundColor: `${color}1F` }]}>
      {icon && <Icon name={icon} size={12} color={color} />}
      <Text numberOfLines={1} style={[styles.label, { color }]}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    maxWidth: '100%',
    gap: 5,
    paddingVertical: 5,
    paddingHorizontal: 10,
    borderRadius: 999,
  },
  label: { flexShrink: 1, fontSize: textSize.label, fontWeight: '600' },
});
