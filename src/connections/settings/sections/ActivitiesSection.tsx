import { advancedPower } from '../../../activity/panel/advancedPower.ts';
import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { yesOrNo } from './yesOrNo.ts';

export function ActivitiesSection(frame: SectionFrame) {
  const [isAdvanced, setAdvanced] = useReadOnFocus(advancedPower.get, false);
  const title = either('Advanced power figures', 'Chiffres de puissance avancés');
  return (
    <SettingsSection
      title={either('Activities', 'Activités')}
      icon="list"
      summary={`${title}${either(':', ' :')} ${yesOrNo(isAdvanced)}`}
      {...frame}
    >
      <SwitchLine
        label={title}
        value={isAdvanced}
        onValueChange={(value) => {
          setAdvanced(value);
          advancedPower.keep(value);
        }}
      />
      <Words as="small" tone="muted">
        {either(
          'Adds normalized power, training load (TSS), intensity factor and work to rides with a power meter. Uses the FTP from your intervals.icu settings.',
          'Ajoute puissance normalisée, charge (TSS), facteur d’intensité et travail aux sorties avec capteur de puissance. Utilise la FTP de vos réglages intervals.icu.',
        )}
      </Words>
    </SettingsSection>
  );
}
