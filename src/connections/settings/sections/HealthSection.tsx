/*
 * Lets the user choose where the sleep score comes from and whether to measure morning HRV with a
 * strap. Both settings are stored as soon as they change, and both feed summaryText, so the
 * summary follows the controls. The strap switch appears only where isHrStrapAvailable() says so.
 */
import { Dropdown } from '../../../app/kit/Dropdown.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useStoredChoice } from '../../../app/useStoredChoice.ts';
import { either } from '../../../base/language.ts';
import { isHrStrapAvailable, isStrapHrvEnabled, setStrapHrvEnabled } from '../../../health/hrv/strapHrv.ts';
import {
  getSleepScoreSource,
  type SleepScoreSource,
  setSleepScoreSource,
} from '../../../health/wellness/wellness.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { yesOrNo } from './yesOrNo.ts';

export function HealthSection(frame: SectionFrame) {
  // The type argument keeps the state to the known sources; without it, the literal 'talvor' and
  // the dropdown's values might not be typed alike.
  const [source, setSource] = useStoredChoice<SleepScoreSource>(
    getSleepScoreSource,
    setSleepScoreSource,
    'talvor',
  );
  // Read even where the switch is hidden: a hook can't sit behind a condition, and the summary
  // shows this value in either case.
  const [hasStrap, setStrap] = useStoredChoice(isStrapHrvEnabled, setStrapHrvEnabled, false);
  const score = either('Sleep score', 'Score de sommeil');
  // Built while rendering, so the labels use the language that applies at that moment. The values
  // are what gets stored, so renaming one would orphan choices that were saved earlier.
  const choices: { value: SleepScoreSource; label: string }[] = [
    { value: 'talvor', label: either('The app’s own', 'Celui de l’app') },
    { value: 'intervals', label: either('From intervals.icu', 'Celui d’intervals.icu') },
  ];
  return (
    <SettingsSection
      title={either('Health', 'Santé')}
      icon="health"
      summary={summaryText(source, hasStrap)}
      {...frame}
    >
      <Words as="small" tone="muted">
        {either(
          'The resting heart rate, steps, HRV and sleep that your devices send to intervals.icu show under Health once it is connected.',
          'La FC au repos, les pas, la VFC et le sommeil que vos appareils envoient à intervals.icu s’affichent dans Santé une fois qu’il est connecté.',
        )}
      </Words>
      <Row spread>
        <Words>{score}</Words>
        <Dropdown accessibilityLabel={score} value={source} choices={choices} onSelect={setSource} />
      </Row>
      {isHrStrapAvailable() && (
        <SwitchLine
          label={either(
            'Measure HRV in the morning with a Bluetooth heart-rate strap, on the Health screen.',
            'Mesurer la VFC le matin avec une ceinture cardio Bluetooth, sur l’écran Santé.',
          )}
          a11yLabel={either('Morning HRV with a heart-rate strap', 'VFC du matin avec une ceinture cardio')}
          value={hasStrap}
          onValueChange={setStrap}
        />
      )}
    </SettingsSection>
  );
}

/**
 * Works from its two arguments alone. For 'intervals' the English text starts "Sleep score: from
 * intervals.icu · Morning HRV: ", followed by the word from yesOrNo.
 */
function summaryText(source: SleepScoreSource, hasStrap: boolean): string {
  // There are only two wordings, so each source other than 'talvor' reads as intervals.icu. A new
  // source needs a text here as well as an entry in choices.
  const isOwn = source === 'talvor';
  return either(
    `Sleep score: ${isOwn ? 'the app’s own' : 'from intervals.icu'} · Morning HRV: ${yesOrNo(hasStrap)}`,
    `Score de sommeil : ${isOwn ? 'celui de l’app' : 'celui d’intervals.icu'} · VFC du matin : ${yesOrNo(hasStrap)}`,
  );
}
