import { Button } from '../app/kit/Button.tsx';
import { Row } from '../app/kit/layout.tsx';
import { Section } from '../app/kit/Section.tsx';
import { useAppNavigation } from '../app/routes.ts';
import { useStoredChoice } from '../app/useStoredChoice.ts';
import { either } from '../base/language.ts';
import { unfinishedRestore } from '../connections/appData/unfinishedRestore.ts';
import { Column } from './layout.tsx';

/** A part of a library would else pass for all that the backup held. */
export function UnfinishedRestoreCard() {
  const navigation = useAppNavigation();
  const [isUnfinished, setUnfinished] = useStoredChoice(unfinishedRestore.get, unfinishedRestore.keep, false);
  if (!isUnfinished) return null;
  return (
    <Column>
      <Section
        icon="warning"
        title={either('Not everything is restored yet', 'Tout n’est pas encore restauré')}
        description={either(
          'Your backup was not restored to its end. Restore the same file again: it brings what is missing.',
          'La restauration de votre sauvegarde n’est pas allée à son terme. Restaurez à nouveau le même fichier : il ramène ce qui manque.',
        )}
      >
        <Row>
          <Button
            icon="backup"
            label={either('Open backup', 'Ouvrir la sauvegarde')}
            onPress={() => navigation.navigate('Backup')}
          />
          <Button
            variant="text"
            label={either('Leave it as it is', 'Laisser tel quel')}
            onPress={() => setUnfinished(false)}
          />
        </Row>
      </Section>
    </Column>
  );
}
