/*
 * Shows the result of comparing a device's rider profile with the one at intervals.icu: a request
 * to connect, the reason why there is no comparison, the differences, or a note that both match.
 * Only the differences come with an Apply button. The card itself writes nothing: it calls onApply
 * and gets the progress and the outcome back through its props.
 */
import { Button } from '../../app/kit/Button.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { type Comparison, type ComparisonState, isCompared } from './profileComparison.ts';
import { diffText, profileLabel } from './profileDiff.ts';

interface ProfileCardProps {
  /** The device's name as it follows "the": "Bryton". */
  device: string;
  /**
   * Either the text "not connected", an object that tells the trouble, or a finished comparison,
   * whose list of differences may be empty.
   */
  comparison: ComparisonState;
  /**
   * While this is true, the button says so and can't be pressed, which prevents a second save
   * during the first.
   */
  isSaving: boolean;
  /**
   * Blocks the button for any other reason of the caller's, and leaves its label as it is.
   */
  disabled?: boolean;
  onApply(): void;
  /** The outcome of the last change. */
  children?: React.ReactNode;
}

/** Shows how the device's rider profile differs from intervals.icu, with a button that makes them agree. */
export function ProfileCard({ comparison, children, ...props }: ProfileCardProps) {
  // The order of the cases matters: "not connected" is a plain text without a trouble to show, and
  // the differences can be read only once isCompared has confirmed that there are some or none.
  // The children follow in every case, so an outcome stays visible after the profiles have come to
  // match.
  return (
    <Section title={either('Profile', 'Profil')}>
      {comparison === 'not connected' ? (
        <Words tone="muted">
          {either(
            'Connect intervals.icu in Settings to compare this with your profile there.',
            'Connectez intervals.icu dans Paramètres pour comparer ce profil avec celui d’intervals.icu.',
          )}
        </Words>
      ) : !isCompared(comparison) ? (
        <Words tone="muted">
          {either('There is nothing to compare with.', 'Il n’y a rien à comparer.')} {comparison.trouble}
        </Words>
      ) : comparison.diffs.length ? (
        <Differences comparison={comparison} {...props} />
      ) : (
        <Words tone="success">
          {either(
            'Device and intervals.icu already match. ✓',
            'L’appareil et intervals.icu concordent déjà. ✓',
          )}
        </Words>
      )}
      {children}
    </Section>
  );
}

/**
 * Takes only a finished comparison, so that Differences needn't check for the other cases again.
 */
type DifferencesProps = Omit<ProfileCardProps, 'comparison' | 'children'> & {
  comparison: Comparison;
};

function Differences({ device, comparison, isSaving, disabled, onApply }: DifferencesProps) {
  const { diffs, mapSource } = comparison;
  // Where the MAP comes from is of interest only if it is among the values that Apply would write,
  // and it is shown only if a source is known.
  const hasMap = diffs.some(({ field }) => field === 'map');
  return (
    <Stack>
      <Words tone="muted">
        {either(
          `These differ. Apply writes the intervals.icu values to the ${device}.`,
          `Ces valeurs diffèrent. Appliquer écrit celles d’intervals.icu sur le ${device}.`,
        )}
      </Words>
      {diffs.map((diff) => (
        <Stack key={diff.field} gap={0} caption={profileLabel(diff.field)}>
          <Words as="strong" tabular>
            {diffText(diff)}
          </Words>
        </Stack>
      ))}
      {hasMap && mapSource && (
        <Words as="small" tone="muted">
          {either(`MAP from intervals.icu: ${mapSource}`, `PMA d’intervals.icu : ${mapSource}`)}
        </Words>
      )}
      <Button
        icon="check"
        label={isSaving ? either('Saving…', 'Enregistrement…') : either('Apply', 'Appliquer')}
        disabled={disabled || isSaving}
        onPress={onApply}
      />
    </Stack>
  );
}
