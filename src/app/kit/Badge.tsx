import { StyleSheet, Text } from 'react-native';
import { cornerRadius, textSize, useColors } from '../theme.tsx';

/** An unobtrusive mark next to a title. */
export function Badge({ label }: { label: string }) {
  const colors = useColors();
  return (
    <Text style={[styles.badge, { color: colors.mutedText, backgroundColor: `${colors.mutedText}1A` }]}>
      {label}
    </Text>
  );
}

const styles = StyleSheet.create({
  badge: {
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: cornerRadius.small - 2,
    overflow: 'hidden',
    fontSize: textSize.tiny,
    fontWeight: '700',
    letterSpacing: 0.3,
  },
});
