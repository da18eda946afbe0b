import { StyleSheet, Text } from 'react-native';
import { useV3Theme, v3Radius, v3Type } from '../theme.tsx';

/** A quiet mark beside a title. */
export function Badge({ label }: { label: string }) {
  const colors = useV3Theme();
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
    borderRadius: v3Radius.small - 2,
    overflow: 'hidden',
    fontSize: v3Type.tiny,
    fontWeight: '700',
    letterSpacing: 0.3,
  },
});
