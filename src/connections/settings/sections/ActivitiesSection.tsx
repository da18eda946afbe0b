/*
 * Renders a settings section with one switch, whose boolean is read and stored through
 * advancedPower. The summary is built from the same boolean, so the switch and the summary can't
 * disagree. The frame props are spread last, so they win over the title, icon and summary given
 * here.
 */
import { advancedPower } from '../../../activity/panel/advancedPower.ts';
import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useStoredChoice } from '../../../app/useStoredChoice.ts';
import { either } from '../../../base/language.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { yesOrNo } from './yesOrNo.ts';

export function ActivitiesSection(frame: SectionFrame) {
  // The setter goes straight to the switch, so a flip is handed on at once and the section needs
  // no save button.
  const [isAdvanced, setAdvanced] = useStoredChoice(advancedPower.get, advancedPower.keep, false);
  // Serves as the switch's label and as the start of the summary. French puts a space before a
  // colon, hence the separate either() for it.
  const title = either('Detailed power figures', 'Puissance en détail');
  return (
    <SettingsSection
      title={either('Activities', 'Activités')}
      icon="list"
      summary={`${title}${either(':', ' :')} ${yesOrNo(isAdvanced)}`}
      {...frame}
    >
      <SwitchLine label={title} value={isAdvanced} onValueChange={setAdvanced} />
      <Words as="small" tone="muted">
        {either(
          'Activities with a power meter also show normalized power, training load (TSS), intensity factor and work. Load and intensity need your FTP, which comes from intervals.icu.',
          'Les activités avec capteur de puissance montrent aussi la puissance normalisée, la charge d’entraînement (TSS), le facteur d’intensité et le travail. La charge et l’intensité demandent votre FTP, qui vient d’intervals.icu.',
        )}
      </Words>
    </SettingsSection>
  );
}
