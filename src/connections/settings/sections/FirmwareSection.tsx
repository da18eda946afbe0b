import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useAppNavigation } from '../../../app/routes.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

export function FirmwareSection(frame: SectionFrame) {
  const navigation = useAppNavigation();
  return (
    <SettingsSection title="Firmware" icon="watch" summary="Flash watch firmware over USB" {...frame}>
      <Words tone="muted">
        Flash watch firmware over USB. Advanced and irreversible — intended for a supervised session. Opens
        the firmware tool.
      </Words>
      <Row>
        <Button
          icon="upload"
          variant="outline"
          label="Ouvrir l’outil de firmware"
          onPress={() => navigation.navigate('Firmware')}
        />
      </Row>
    </SettingsSection>
  );
}
