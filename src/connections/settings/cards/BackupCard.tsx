import type { LayoutChangeEvent } from 'react-native';
import { hasScreen } from '../../../app/builtScreens.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { useAppNavigation } from '../../../app/routes.ts';
import { ButtonRow, SettingsCard } from '../SettingsCard.tsx';

export function BackupCard({ onLayout }: { onLayout(event: LayoutChangeEvent): void }) {
  const navigation = useAppNavigation();
  if (!hasScreen('Backup')) return null;
  return (
    <SettingsCard
      icon="backup"
      title="Backup & restore"
      description="Back up your watch and app data, and restore from a backup."
      onLayout={onLayout}
    >
      <ButtonRow>
        <Button
          icon="backup"
          variant="outline"
          label="Open backup & restore…"
          onPress={() => navigation.navigate('Backup')}
        />
      </ButtonRow>
    </SettingsCard>
  );
}
