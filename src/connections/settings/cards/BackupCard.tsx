import type { LayoutChangeEvent } from 'react-native';
import { hasScreen } from '../../../app/builtScreens.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { useAppNavigation } from '../../../app/routes.ts';
import { either } from '../../../base/language.ts';
import { lastSeenWatch } from '../../../devices/watch/connector.ts';

export function BackupCard({ onLayout }: { onLayout(event: LayoutChangeEvent): void }) {
  const navigation = useAppNavigation();
  if (!hasScreen('Backup')) return null;
  return (
    <Section
      icon="backup"
      title={either('Backup & restore', 'Sauvegarde et restauration')}
      description={either(
        'Back up your watch and app data, and restore from a backup.',
        'Sauvegardez les données de votre montre et de l’appli, et restaurez-les.',
      )}
      onLayout={onLayout}
    >
      <Row>
        <Button
          icon="backup"
          variant="outline"
          label={either('Open backup & restore…', 'Ouvrir sauvegarde et restauration…')}
          onPress={() => navigation.navigate('Backup', { deviceModel: lastSeenWatch()?.model })}
        />
      </Row>
    </Section>
  );
}
