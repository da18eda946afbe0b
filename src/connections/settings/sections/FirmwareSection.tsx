import { Button } from '../../../app/kit/Button.tsx';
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
      summary={either(
        'Install newer firmware on your watch',
        'Installer un firmware plus récent sur votre montre',
      )}
      {...frame}
    >
      <Words tone="muted">
        {either(
          'See whether there is newer firmware for your watch, and install it over the cable.',
          'Voyez s’il existe un firmware plus récent pour votre montre, et installez-le par câble.',
        )}
      </Words>
      <Button
        icon="upload"
        variant="outline"
        label={either('Open Firmware', 'Ouvrir Firmware')}
        onPress={() => navigation.navigate('Firmware')}
      />
    </SettingsSection>
  );
}
