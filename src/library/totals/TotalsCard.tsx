import { useEffect, useState } from 'react';
import { Animated, StyleSheet, Text, View } from 'react-native';
import { inkOnLight } from '../../app/inks.ts';
import { Card } from '../../app/kit/Card.tsx';
import { type Palette, textSize, useThemeMode } from '../../app/theme.tsx';
import { phone } from '../../phone/phone.ts';

interface TotalsCardProps {
  colors: Palette;
  title: string;
  headline: string;
  subtitle?: string;
  /** Shown in turn. */
  lines: readonly string[];
  accent?: string;
}

export function TotalsCard({ colors, title, headline, subtitle, lines, accent }: TotalsCardProps) {
  const { isDark } = useThemeMode();
  const ink = accent && !isDark ? inkOnLight(accent) : (accent ?? colors.text);
  return (
    <Card>
      <View style={styles.head}>
        {accent && <View style={[styles.dot, { backgroundColor: accent }]} />}
        <Text role="heading" aria-level={2} style={[styles.title, { color: colors.mutedText }]}>
          {title}
        </Text>
      </View>
      <Text style={[styles.headline, { color: ink }]}>{headline}</Text>
      {!!subtitle && <Text style={[styles.subtitle, { color: colors.mutedText }]}>{subtitle}</Text>}
      {lines.length > 0 && <Comparison lines={lines} color={colors.primaryInk} />}
    </Card>
  );
}

const TURN_MS = 6000;

function Comparison({ lines, color }: { lines: readonly string[]; color: string }) {
  const [index, setIndex] = useState(0);
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    setIndex(0);
    opacity.setValue(1);
    if (lines.length < 2) return;
    const fade = (toValue: number, duration: number) =>
      Animated.timing(opacity, { toValue, duration, useNativeDriver: false });
    const stop = phone().clock.every(TURN_MS, () => {
      fade(0, 160).start(({ finished }) => {
        if (!finished) return;
        setIndex((at) => (at + 1) % lines.length);
        fade(1, 220).start();
      });
    });
    return () => {
      stop();
      opacity.stopAnimation();
    };
  }, [lines, opacity]);
  return (
    <View style={styles.comparison}>
      <Animated.Text style={[styles.line, { color, opacity }]}>
        {lines[Math.min(index, lines.length - 1)]}
      </Animated.Text>
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 9, height: 9, borderRadius: 5 },
  title: { fontSize: textSize.label, fontWeight: '700', letterSpacing: 0.3 },
  headline: { marginTop: 4, fontSize: 30, lineHeight: 36, fontWeight: '800', fontVariant: ['tabular-nums'] },
  subtitle: { marginTop: 2, fontSize: textSize.body, lineHeight: 18 },
  // Room for two lines of text, so that the card keeps its height.
  comparison: { minHeight: 40, marginTop: 10, justifyContent: 'center' },
  line: { fontSize: textSize.bodyLarge, lineHeight: 20, fontWeight: '600' },
});
