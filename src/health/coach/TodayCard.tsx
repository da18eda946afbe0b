import { StyleSheet, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { type Palette, textSize, useColors } from '../../app/theme.tsx';
import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { Readiness, ReadinessLight } from './readiness.ts';

const TITLES: Record<ReadinessLight, string> = {
  green: either('Fresh', 'Frais'),
  tempered: either('Fresh, ease in', 'Frais, en douceur'),
  yellow: either('Some fatigue', 'Un peu de fatigue'),
  red: either('Deep fatigue', 'Grande fatigue'),
};

const colorOf = (light: ReadinessLight, colors: Palette): string =>
  ({ green: colors.success, tempered: '#8FA33B', yellow: colors.warning, red: colors.error })[light];

/** Today's light, and the figures behind it. */
export function TodayCard({ readiness }: { readiness: Readiness }) {
  const { light, sentence, fitness, fatigue, freshness } = readiness;
  const color = colorOf(light, useColors());
  return (
    <Card>
      <Stack gap={14}>
        <Words as="caption" tone="muted" level={2}>
          {either('Today', 'Aujourd’hui')}
        </Words>
        <View style={styles.light}>
          <View style={[styles.circle, { backgroundColor: color }]} />
          <Words as="figure" style={{ color }}>
            {TITLES[light]}
          </Words>
          <Words tone="muted" align="center" style={styles.sentence}>
            {sentence}
          </Words>
        </View>
        <Row>
          <Stat label={either('Fitness', 'Condition physique')} value={String(wholeNumber(fitness))} />
          <Stat label="Fatigue" value={String(wholeNumber(fatigue))} />
          <Stat label={either('Freshness', 'Fraîcheur')} value={String(wholeNumber(freshness))} />
        </Row>
      </Stack>
    </Card>
  );
}

const styles = StyleSheet.create({
  light: { alignItems: 'center', gap: 8 },
  circle: { width: 64, height: 64, borderRadius: 32 },
  sentence: { maxWidth: 440, fontSize: textSize.bodyLarge, lineHeight: 20 },
});
