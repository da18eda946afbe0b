/*
 * Lays out the metric tiles in a wrapping row and puts a tinted comparison line below them when
 * there is one. The panel's width decides how much of a row a tile claims, and MetricStat draws
 * its content.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Stack } from '../../app/kit/layout.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { Words } from '../../app/kit/Words.tsx';
import { cornerRadius, textSize, useColors } from '../../app/theme.tsx';
import type { ComparisonNote } from '../figures/comparison.ts';
import type { MetricTile } from '../figures/metrics.ts';
import { useScreenLayout } from '../screenLayout.ts';
import { MetricStat } from './MetricStat.tsx';

/**
 * Below this panel width a tile claims 40%, so a third one wraps; from 600 on it claims 20%, so
 * four fit beside their gaps.
 */
const ROOMY = 600;

/** The most important figures for the sport, and how they compare with earlier activities. */
export function Headline({ tiles, comparison }: { tiles: MetricTile[]; comparison: ComparisonNote | null }) {
  // All in one line, or two by two, but never one alone.
  const flexBasis = useScreenLayout().panelsWidth < ROOMY ? '40%' : '20%';
  // The minimum wins over flexBasis, so on a very narrow panel fewer tiles share a row.
  const minWidth = useGrown(120);
  return (
    <Stack gap={8}>
      <View style={styles.tiles}>
        {tiles.map((tile) => (
          <View key={tile.key} style={{ flexGrow: 1, flexBasis, minWidth }}>
            <MetricStat tile={tile} big />
          </View>
        ))}
      </View>
      {comparison && <ComparisonLine note={comparison} />}
    </Stack>
  );
}

function ComparisonLine({ note: { text, tone } }: { note: ComparisonNote }) {
  const colors = useColors();
  // The accent must be a six-digit hex colour, because the background appends 1F to it as alpha:
  // 31 of 255, about 12%.
  const accent = { best: colors.warning, up: colors.success, down: colors.mutedText }[tone];
  return (
    <View style={[styles.comparison, { backgroundColor: `${accent}1F` }]}>
      <Text aria-hidden style={[styles.sign, { color: accent }]}>
        {tone === 'best' ? '★' : '↗'}
      </Text>
      <Words style={{ flex: 1 }}>{text}</Words>
    </View>
  );
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  comparison: { flexDirection: 'row', gap: 8, padding: 10, borderRadius: cornerRadius.small },
  sign: { fontSize: textSize.bodyLarge, lineHeight: 19, fontWeight: '700' },
});
