import { useEffect } from 'react';
import { prepareScreen } from '../../app/builtScreens.ts';
import { Button } from '../../app/kit/Button.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { either } from '../../base/language.ts';
import { readCatalogue } from './appZone.ts';

/** The ways to a new app on the watch. */
export function AppsScreen() {
  const navigation = useAppNavigation();
  useEffect(() => {
    prepareScreen('AppZone');
    readCatalogue();
  }, []);
  return (
    <Page>
      <Section icon="chart" title={either('Workout Builder', 'Créateur de séances')}>
        <Words tone="muted">
          {either(
            "Build an interval timer as a Suunto App: you compile it on the community compiler site in your browser, import the result here, and it goes onto a sport mode's data screen.",
            'Créez un minuteur d’intervalles sous forme de Suunto App : vous le compilez dans votre navigateur, sur le site communautaire du compilateur, importez le résultat ici, et il s’affiche sur un écran de données d’un mode sport.',
          )}
        </Words>
        <Button
          label={either('Open Workout Builder', 'Ouvrir le créateur de séances')}
          onPress={() => navigation.navigate('Intervals')}
        />
        <Words tone="muted">
          {either(
            "For a guided workout in the watch's WORKOUT menu with its targets and the text of each step, plan it on a day in the Training Program.",
            'Pour une séance guidée dans le menu WORKOUT de la montre avec ses cibles et le texte des étapes, prévoyez-la un jour du programme d’entraînement.',
          )}
        </Words>
        <Button
          variant="outline"
          label={either('Open Training Program', 'Ouvrir le programme d’entraînement')}
          onPress={() => navigation.navigate('WorkoutCalendar', { watch: true })}
        />
      </Section>
      <Section icon="list" title={either('Browse Suunto Apps', 'Parcourir les Suunto Apps')}>
        <Words tone="muted">
          {either(
            "Import your SuuntoLink app catalog, then install a pre-made app onto a sport mode's data screen.",
            'Importez votre catalogue d’apps SuuntoLink, puis installez une app toute faite sur un écran de données d’un mode sport.',
          )}
        </Words>
        <Button
          variant="outline"
          label={either('Open App Catalog', 'Ouvrir le catalogue d’apps')}
          onPress={() => navigation.navigate('AppZone')}
        />
      </Section>
    </Page>
  );
}
