import { Dropdown } from '../../../app/kit/Dropdown.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { isStrapHrvEnabled, setStrapHrvEnabled } from '../../../health/hrv/strapHrv.ts';
import {
  getSleepScoreSource,
  type SleepScoreSource,
  setSleepScoreSource,
} from '../../../health/wellness/wellness.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { yesOrNo } from './yesOrNo.ts';

export function HealthSection(frame: SectionFrame) {
  const [source, setSource] = useReadOnFocus<SleepScoreSource>(getSleepScoreSource, 'talvor');
  const [hasStrap, setStrap] = useReadOnFocus(isStrapHrvEnabled, false);
  const score = either('Sleep score', 'Score de sommeil');
  const choices: { value: SleepScoreSource; label: string }[] = [
    { value: 'talvor', label: either('The app’s own', 'Celui de l’appli') },
    { value: 'intervals', label: either('From intervals.icu', 'Depuis intervals.icu') },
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
          'Resting HR, steps, HRV and sleep come from intervals.icu, whatever device feeds it.',
          'FC au repos, pas, VFC et sommeil viennent d’intervals.icu, quel que soit l’appareil qui l’alimente.',
        )}
      </Words>
      <Row spread>
        <Words>{score}</Words>
        <Dropdown
          accessibilityLabel={score}
          value={source}
          choices={choices}
          onSelect={(next) => {
            setSource(next);
            setSleepScoreSource(next).catch(() => {});
          }}
        />
      </Row>
      <SwitchLine
        label={either(
          'Heart-rate-strap morning HRV (Polar Verity Sense, COOSPO, …) — measure directly over Bluetooth, no watch. Turn on to show the Measure card on the Health page.',
          'VFC du matin par ceinture cardio (Polar Verity Sense, COOSPO, …) — mesure directe en Bluetooth, sans montre. Activez pour afficher la carte de mesure sur la page Santé.',
        )}
        a11yLabel={either('Heart-rate-strap morning HRV', 'VFC du matin par ceinture cardio')}
        value={hasStrap}
        onValueChange={(on) => {
          setStrap(on);
          setStrapHrvEnabled(on);
        }}
      />
    </SettingsSection>
  );
}

function summaryText(source: SleepScoreSource, hasStrap: boolean): string {
  const isOwn = source === 'talvor';
  return either(
    `Sleep score: ${isOwn ? 'the app’s own' : 'from intervals.icu'} · Strap HRV: ${yesOrNo(hasStrap)}`,
    `Score de sommeil : ${isOwn ? 'celui de l’appli' : 'depuis intervals.icu'} · VFC ceinture : ${yesOrNo(hasStrap)}`,
  );
}
