/*
 * Warns that activities which were once here are gone, and leads to a backup, a server or a fresh
 * start. isLibraryLost decides whether the card shows; it is asked on focus and again when the
 * number of activities changes. When it finds some after all, onFound makes the parent read its
 * list, which changes count and leads to another check.
 */
import { useEffect } from 'react';
import { Button } from '../app/kit/Button.tsx';
import { Row } from '../app/kit/layout.tsx';
import { Section } from '../app/kit/Section.tsx';
import { useAppNavigation } from '../app/routes.ts';
import { useReadOnFocus } from '../app/useReadOnFocus.ts';
import { either } from '../base/language.ts';
import { phone } from '../phone/phone.ts';
import { Column } from './layout.tsx';
import { isLibraryLost } from './lostLibrary.ts';

interface LostLibraryProps {
  /** How many activities are here. */
  count: number;
  /** Called when some were found after all. */
  onFound(): void;
}

/** Says that the library is gone, and offers the ways to get it back. */
export function LostLibraryCard({ count, onFound }: LostLibraryProps) {
  const navigation = useAppNavigation();
  // Starts as false, so the warning doesn't flash up before the check has answered.
  const [isLost, choose, readAgain] = useReadOnFocus(() => isLibraryLost(onFound), false);
  // Depends on count alone, although readAgain is used too. After a restore takes count from 0 to
  // 12, the check runs again and can remove the card. A new read that leaves count as it was
  // starts no further check, so onFound and this effect don't keep triggering each other.
  useEffect(readAgain, [count]);
  if (!isLost) return null;
  // Both steps are needed. The mark is what lasts, while choose only sets the value held here,
  // which the next read on focus replaces.
  const startOver = () => {
    phone().libraryMark.clear();
    // Hides the card at once, without waiting for another check.
    choose(false);
  };
  return (
    <Column>
      <Section
        icon="warning"
        title={either('Your library is no longer here', 'Votre bibliothèque n’est plus là')}
        description={either(
          'There were activities here, and this browser no longer has them. Browsers clear what an app keeps when space runs out, after weeks without a visit, or when a private window closes. A backup brings everything back. Your own sync server brings back activities and gear, and a device brings back what it still holds.',
          'Il y avait des activités ici, et ce navigateur ne les a plus. Les navigateurs vident ce qu’une app conserve quand la place manque, après des semaines sans visite, ou à la fermeture d’une fenêtre privée. Une sauvegarde permet de tout retrouver, votre propre serveur de synchro les activités et le matériel, et un appareil ce qu’il contient encore.',
        )}
      >
        <Row>
          <Button
            icon="backup"
            label={either('Restore a backup', 'Restaurer une sauvegarde')}
            onPress={() => navigation.navigate('Backup')}
          />
          <Button
            variant="outline"
            label={either('Connect my server', 'Connecter mon serveur')}
            onPress={() => navigation.navigate('Settings', { section: 'database' })}
          />
          <Button variant="text" label={either('Start over', 'Repartir de zéro')} onPress={startOver} />
        </Row>
      </Section>
    </Column>
  );
}
