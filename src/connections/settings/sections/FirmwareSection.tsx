/*
 * Renders a section that only describes firmware installation and opens the Firmware screen; it
 * holds no setting, so its summary is a fixed text.
 */
import { Button } from '../../../app/kit/Button.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useAppNavigation } from '../../../app/routes.ts';
import { t } from '../../../app/texts/texts.ts';
import { either } from '../../../base/language.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

export function FirmwareSection(frame: SectionFrame) {
  // A hook, so it has to be called while rendering; the button's onPress then uses the object it
  // returned.
  const navigation = useAppNavigation();
  return (
    <SettingsSection
      title="Firmware"
      icon="watch"
      summary={either(
        'Install newer firmware on your watch',
        'Installer un firmware plus récent sur votre montre',
      )}
      {...frame}
    >
      <Words tone="muted">{t.firmwareDesc}</Words>
      <Button
        icon="upload"
        variant="outline"
        label={either('Open Firmware', 'Ouvrir Firmware')}
        onPress={() => navigation.navigate('Firmware')}
      />
    </SettingsSection>
  );
}
