import { Button } from '../../../app/kit/Button.tsx';
import { useAppNavigation } from '../../../app/routes.ts';
import { ButtonRow, Muted } from '../SettingsCard.tsx';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

export function FirmwareSection(frame: SectionFrame) {
  const navigation = useAppNavigation();
  return (
    <SettingsSection title="Firmware" icon="watch" summary="Flash watch firmware over USB" {...frame}>
      <Muted>
        Flash watch firmware over USB. Advanced and irreversible — intended for a supervised session. Opens
        the firmware tool.
      </Muted>
      <ButtonRow>
        <Button
          icon="upload"
          variant="outline"
          label="Ouvrir l’outil de firmware"
          onPress={() => navigation.navigate('Firmware')}
        />
      </ButtonRow>
    </SettingsSection>
  );
}
