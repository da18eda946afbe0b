/*
 * Draws the newest point of a weight series as a large figure with its date and source. The series
 * must run from oldest to newest, because its last point is taken as the latest and its first as
 * the start of the change. An empty series draws nothing, a single point has no change, and the
 * body composition appears only if the latest point has a body fat value.
 */
import { StyleSheet, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { FitText } from '../../app/kit/FitText.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { percentText, plainNumber, roundTo, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { WeightPoint } from '../scale/weighIns.ts';

/** The latest weight, its change since the first one, and the body composition. */
export function LatestWeight({ series }: { series: readonly WeightPoint[] }) {
  // Stays above the early return: React needs the same hooks on each render, and an empty series
  // may be filled later.
  const colors = useColors();
  const latest = series.at(-1);
  if (!latest) return null;
  const { date, weightKg, source, bodyFatPct } = latest;
  return (
    <>
      <Card>
        <Row spread>
          <View>
            <Words as="small" tone="muted">
              {either('Latest', 'Dernier poids')}
            </Words>
            <FitText style={[styles.latest, { color: colors.text }]}>{`${written(weightKg, 1)} kg`}</FitText>
            <Words as="small" tone="muted">
              {`${fmtDate(date)}  ·  ${sourceLabel(source)}`}
            </Words>
          </View>
          {series.length > 1 && <Change fromKg={series[0]!.weightKg} toKg={weightKg} count={series.length} />}
        </Row>
      </Card>
      {bodyFatPct !== undefined && <BodyComposition point={latest} />}
    </>
  );
}

/**
 * The keys cover the kinds of source, so the type checker can report a new kind that has no label.
 */
const sourceLabel = (source: WeightPoint['source']): string =>
  ({
    scale: either('Scale', 'Balance'),
    intervals: 'intervals.icu',
    manual: either('Typed', 'Saisie'),
  })[source];

function Change({ fromKg, toKg, count }: { fromKg: number; toKg: number; count: number }) {
  // Rounded before its sign is used, so that the colour and the plus sign agree with the figure
  // shown. From 80 to 80.04 kg gives 0, which is muted and has no plus; from 70.2 to 70.9 kg gives
  // +0.7 in the warning tone. A loss gets the success tone.
  const kg = roundTo(toKg - fromKg, 1);
  return (
    <View style={styles.atEnd}>
      <Words as="small" tone="muted" align="right">
        {either('Change', 'Évolution')}
      </Words>
      <Words
        as="title"
        tone={kg > 0 ? 'warning' : kg < 0 ? 'success' : 'muted'}
        align="right"
        tabular
        style={styles.change}
      >
        {`${kg > 0 ? '+' : ''}${written(kg, 1)} kg`}
      </Words>
      <Words as="small" tone="muted" align="right">
        {either(`over ${count} weigh-ins`, `sur ${count} pesées`)}
      </Words>
    </View>
  );
}

/**
 * Expects a point with `bodyFatPct`, which `LatestWeight` checks before it draws this; the `!`
 * below relies on that. Water and BMI may each be missing, and their figures are then left out.
 */
function BodyComposition({ point }: { point: WeightPoint }) {
  const { estimated, bodyFatPct, bodyWaterPct, bmi } = point;
  const title = either('Body composition', 'Composition corporelle');
  // `estimated` marks the title and also adds the note below the figures, so the two appear
  // together.
  return (
    <Section title={estimated ? `${title} ${either('(estimated)', '(estimée)')}` : title}>
      <Row>
        <Stat label={either('Body fat', 'Masse grasse')} value={percentText(bodyFatPct!, 1)} />
        {bodyWaterPct !== undefined && (
          <Stat label={either('Body water', 'Eau')} value={percentText(bodyWaterPct, 1)} />
        )}
        {bmi !== undefined && <Stat label={either('BMI', 'IMC')} value={plainNumber(bmi, 1)} />}
      </Row>
      {estimated && (
        <Words as="small" tone="muted">
          {either(
            'Estimated from the scale’s impedance (Sun et al., American Journal of Clinical Nutrition, 2003). Scales like this can be off by several points, so follow the trend, not a single reading.',
            'Estimée d’après l’impédance de la balance (Sun et al., American Journal of Clinical Nutrition, 2003). Une balance de ce type peut se tromper de plusieurs points : suivez la tendance plutôt qu’une seule mesure.',
          )}
        </Words>
      )}
    </Section>
  );
}

/**
 * `latest` and `change` share a line height of 54 and must be altered together. The automatic
 * margin of `atEnd` pushes the change to the right edge.
 */
const styles = StyleSheet.create({
  latest: { fontSize: 46, lineHeight: 54, fontWeight: '800', fontVariant: ['tabular-nums'] },
  atEnd: { marginLeft: 'auto' },
  // Aligned with the weight on the left.
  change: { lineHeight: 54 },
});
