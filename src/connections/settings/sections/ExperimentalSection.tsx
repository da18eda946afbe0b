import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { isMarkSyncedEnabled, setMarkSyncedEnabled } from '../../../devices/sync/providers.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { yesOrNo } from './yesOrNo.ts';

export function ExperimentalSection(frame: SectionFrame) {
  const [marks, setMarks] = useReadOnFocus(isMarkSyncedEnabled, false);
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
        onValueChange={(value) => {
          setMarks(value);
          setMarkSyncedEnabled(value);
        }}
      />
    </SettingsSection>
  );
}
