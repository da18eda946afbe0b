import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useAppNavigation } from '../../../app/routes.ts';
import { either } from '../../../base/language.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

export function FirmwareSection(frame: SectionFrame) {
  const navigation = useAppNavigation();
  return (
    <SettingsSection
      title="Firmware"
      icon="watch"
      summary={either('Flash watch firmware over USB', 'Flasher le firmware de la montre par USB')}
      {...frame}
    >
      <Words tone="muted">
        {either(
          'Flash watch firmware over USB. Advanced and irreversible — intended for a supervised session. Opens the firmware tool.',
          'Flashe le firmware de la montre par USB. Avancé et irréversible : à faire sous surveillance. Ouvre l’outil de firmware.',
        )}
      </Words>
      <Row>
        <Button
          icon="upload"
          variant="outline"
          label={either('Open the firmware tool', 'Ouvrir l’outil de firmware')}
          onPress={() => navigation.navigate('Firmware')}
        />
      </Row>
    </SettingsSection>
  );
}
