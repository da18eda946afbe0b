import type { LayoutChangeEvent } from 'react-native';
import { Button } from '../../../app/kit/Button.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { useAppNavigation } from '../../../app/routes.ts';
import { screenTitles } from '../../../app/screenTitles.ts';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { lastSeenWatch } from '../../../devices/watch/connector.ts';
import { LastBackupRow } from '../../appData/LastBackupRow.tsx';
import { lastBackup } from '../../appData/lastBackup.ts';

export function BackupCard({ onLayout }: { onLayout(event: LayoutChangeEvent): void }) {
  const navigation = useAppNavigation();
  const [last] = useReadOnFocus(lastBackup.get, null);
  return (
    <Section
      icon="backup"
      title={screenTitles.Backup}
      description={either(
        'Save everything to a file, or restore it from one.',
        'Enregistrez tout dans un fichier, ou restaurez-le depuis un fichier.',
      )}
      onLayout={onLayout}
    >
      <LastBackupRow last={last} />
      <Button
        icon="backup"
        variant="outline"
        label={either('Open backup & restore…', 'Sauvegarder ou restaurer…')}
        onPress={() => navigation.navigate('Backup', { deviceModel: lastSeenWatch()?.model })}
      />
    </Section>
  );
}
