import { StyleSheet, Text } from 'react-native';
import { t } from '../../../app/texts/texts.ts';
import { useV3Theme, v3Type } from '../../../app/theme.tsx';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { isMarkSyncedEnabled, setMarkSyncedEnabled } from '../../../devices/sync/providers.ts';
import { Muted } from '../SettingsCard.tsx';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { SwitchLine } from '../SwitchLine.tsx';
import { yesOrNo } from './yesOrNo.ts';

export function ExperimentalSection(frame: SectionFrame) {
  const colors = useV3Theme();
  const [marks, setMarks] = useReadOnFocus(isMarkSyncedEnabled, false);
  return (
    <SettingsSection
      title={t.experimentalSection}
      icon="watch"
      summary={`Marquer les entraînements synchronisés : ${yesOrNo(marks)}`}
      {...frame}
    >
      <Text style={[styles.title, { color: colors.text }]}>{t.markSyncedLabel}</Text>
      <Muted>{t.markSyncedDesc}</Muted>
      <SwitchLine
        accent
        label={marks ? 'Oui' : 'Non'}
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

const styles = StyleSheet.create({
  title: { marginTop: 8, fontSize: v3Type.body, fontWeight: '700', lineHeight: 19 },
});
