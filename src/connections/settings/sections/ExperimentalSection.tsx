/*
 * Renders a section with one switch for marking activities on the watch as synced. The stored
 * boolean feeds the switch, its label and the section's summary alike.
 */
import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useStoredChoice } from '../../../app/useStoredChoice.ts';
import { either } from '../../../base/language.ts';
import { isMarkSyncedEnabled, setMarkSyncedEnabled } from '../../../devices/sync/providers.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { yesOrNo } from './yesOrNo.ts';

export function ExperimentalSection(frame: SectionFrame) {
  // The switch's visible label is only "Yes" or "No" and follows this value. On its own that says
  // nothing to a screen reader, so the setting's full name goes into a11yLabel.
  const [marks, setMarks] = useStoredChoice(isMarkSyncedEnabled, setMarkSyncedEnabled, false);
  return (
    <SettingsSection
      title={t.experimentalSection}
      icon="watch"
      summary={either(
        `Mark activities on the watch as synced: ${yesOrNo(marks)}`,
        `Marquer les activités comme synchronisées sur la montre : ${yesOrNo(marks)}`,
      )}
      {...frame}
    >
      <Words as="strong">{t.markSyncedLabel}</Words>
      <Words tone="muted">{t.markSyncedDesc}</Words>
      <SwitchLine
        accent
        label={marks ? either('Yes', 'Oui') : either('No', 'Non')}
        a11yLabel={t.markSyncedLabel}
        value={marks}
        onValueChange={setMarks}
      />
    </SettingsSection>
  );
}
