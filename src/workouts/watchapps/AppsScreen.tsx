/*
 * Offers three ways to get something new onto the watch: an interval timer, a planned workout, or
 * an app from the catalogue. Each button only navigates, and the work happens on the screen it
 * leads to. The catalogue is the exception, as its preparation already starts while the user is
 * still reading this page.
 */
import { useEffect } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { prepareScreen } from '../../app/prepareScreen.ts';
import { useAppNavigation } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { readCatalogue } from './appZone.ts';

/** Leads to the ways of getting a new app onto the watch. */
export function AppsScreen() {
  const navigation = useAppNavigation();
  // Runs after the first render, so neither call holds up this page. The empty dependency list
  // keeps it from running again when the page renders anew.
  useEffect(() => {
    prepareScreen('AppZone');
    // The result isn't used or waited for here, so the buttons work whether or not the reading has
    // finished.
    readCatalogue();
  }, []);
  // The texts that use either() are chosen during render, in contrast to constants that are worded
  // once when their module loads.
  return (
    <Page>
      <Section icon="workout" title={t.intervalsScreenTitle}>
        <Words tone="muted">
          {either(
            'Make your own interval timer and see it count down on your watch.',
            'Créez votre propre minuteur d’intervalles et suivez son décompte sur votre montre.',
          )}
        </Words>
        <Button
          label={either('Open interval timer', 'Ouvrir le minuteur d’intervalles')}
          onPress={() => navigation.navigate('Intervals')}
        />
        <Words tone="muted">
          {either(
            'Or have your watch guide you through a whole workout, step by step, on the day you plan it.',
            'Ou laissez votre montre vous guider pas à pas dans une séance complète, le jour prévu.',
          )}
        </Words>
        <Button
          variant="outline"
          label={either('Open Training Program', 'Ouvrir le programme d’entraînement')}
          onPress={() => navigation.navigate('WorkoutCalendar', { watch: true })}
        />
      </Section>
      <Section icon="apps" title={t.appZoneScreenTitle}>
        <Words tone="muted">
          {either(
            'Pick one of thousands of ready-made apps for a screen of your watch.',
            'Choisissez parmi des milliers d’apps toutes prêtes pour un écran de votre montre.',
          )}
        </Words>
        <Button
          variant="outline"
          label={either('Browse Suunto Apps', 'Parcourir les Suunto Apps')}
          onPress={() => navigation.navigate('AppZone')}
        />
      </Section>
    </Page>
  );
}
