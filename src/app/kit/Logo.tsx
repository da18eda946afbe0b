/*
 * Draws the watch icon with the wordmark below it unless that is turned off, announced as one
 * image. The text scales with the icon: 64 × 0.26 = 16.64, rounded to 17.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '../Icon.tsx';
import { useColors } from '../theme.tsx';

interface LogoProps {
  size?: number;
  wordmark?: boolean;
}

export function Logo({ size = 64, wordmark = true }: LogoProps) {
  const colors = useColors();
  return (
    <View role="img" aria-label="dravik" style={styles.mark}>
      <Icon name="watch" size={size} color={colors.primary} />
      {wordmark && (
        <Text style={[styles.word, { color: colors.text, fontSize: Math.round(size * 0.26) }]}>dravik</Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  mark: { alignItems: 'center', gap: 3 },
  word: { fontWeight: '800', letterSpacing: 0.4 },
});
