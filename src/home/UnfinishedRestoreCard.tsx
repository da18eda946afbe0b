/*
 * Reminds the user that a backup was restored only in part, for as long as a stored flag says so.
 * The flag is read and written through useStoredChoice. One button leads to the backup screen,
 * where the same file can be restored again; the other gives up on the rest.
 */
import { Button } from '../app/kit/Button.tsx';
import { Row } from '../app/kit/layout.tsx';
import { Section } from '../app/kit/Section.tsx';
import { useAppNavigation } from '../app/routes.ts';
import { useStoredChoice } from '../app/useStoredChoice.ts';
import { either } from '../base/language.ts';
import { unfinishedRestore } from '../connections/appData/unfinishedRestore.ts';
import { Column } from './layout.tsx';

/** Shown because a part of a library would otherwise pass for the whole backup. */
export function UnfinishedRestoreCard() {
  const navigation = useAppNavigation();
  // False stands in until the stored flag is read, so the card doesn't appear for people with
  // nothing left to restore.
  const [isUnfinished, setUnfinished] = useStoredChoice(unfinishedRestore.get, unfinishedRestore.keep, false);
  if (!isUnfinished) return null;
  // Opening the backup screen leaves the flag as it is, so the card is still here if the user
  // comes back without restoring. Only the second button sets it to false.
  return (
    <Column>
      <Section
        icon="warning"
        title={either('Not everything is restored yet', 'Tout n’est pas encore restauré')}
        description={either(
          'Your backup was only partly restored. Restore the same file again to get the rest.',
          'Votre sauvegarde n’a été restaurée qu’en partie. Restaurez à nouveau le même fichier pour récupérer le reste.',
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
