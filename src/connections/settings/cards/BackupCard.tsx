import type { LayoutChangeEvent } from 'react-native';
import { hasScreen } from '../../../app/builtScreens.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { useAppNavigation } from '../../../app/routes.ts';

export function BackupCard({ onLayout }: { onLayout(event: LayoutChangeEvent): void }) {
  const navigation = useAppNavigation();
  if (!hasScreen('Backup')) return null;
  return (
    <Section
      icon="backup"
      title="Backup & restore"
      description="Back up your watch and app data, and restore from a backup."
      onLayout={onLayout}
    >
      <Row>
        <Button
          icon="backup"
          variant="outline"
          label="Open backup & restore…"
          onPress={() => navigation.navigate('Backup')}
        />
      </Row>
    </Section>
  );
}
