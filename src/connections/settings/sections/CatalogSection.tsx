/*
 * Shows the state of an app zone and lets the user import a catalogue into it. The zone holds the
 * data: the component subscribes with useStore, opens the zone shortly after mounting and passes
 * zone.importOwn to the button. Until isKnown is true, the summary and the count stay hidden and
 * the button is disabled.
 */
import { useEffect, useState } from 'react';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { either } from '../../../base/language.ts';
import { counted } from '../../../base/plurals.ts';
import { useStore } from '../../../base/store.ts';
import { phone } from '../../../phone/phone.ts';
import { createAppZone } from '../../../workouts/watchapps/appZone.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

/** Lets the settings appear first. */
const READ_AFTER_MS = 300;

/** The user's own catalogue of watch apps. */
export function CatalogSection(frame: SectionFrame) {
  // createAppZone is passed uncalled, so that React runs it for the first render and keeps the
  // result. With createAppZone() here, each render would build another zone for nothing.
  const [zone] = useState(createAppZone);
  const { apps, isKnown, isImporting, error } = useStore(zone);
  // What after() returns becomes the effect's cleanup, so it has to be a function or undefined.
  // The zone stays the same between renders, so the delay isn't restarted by them. zone.open is
  // passed without its object and therefore must not depend on "this".
  useEffect(() => phone().clock.after(READ_AFTER_MS, zone.open), [zone]);
  // Missing apps mean that nothing was imported, while an empty array is truthy and is counted as
  // 0 apps. Before isKnown this would already read "Not imported", which is why both places that
  // show it check isKnown first.
  const summary = apps
    ? counted(
        apps.length,
        'app from your SuuntoLink|apps from your SuuntoLink',
        'app de votre SuuntoLink|apps de votre SuuntoLink',
      )
    : either(
        'Not imported: you have only the apps that you make',
        'Non importé : vous n’avez que les apps que vous créez',
      );
  return (
    <SettingsSection
      title={either('Catalogue of Suunto Apps', 'Catalogue de Suunto Apps')}
      icon="download"
      summary={isKnown ? summary : undefined}
      {...frame}
    >
      <Words as="small" tone="muted">
        {either(
          'Some 13,100 ready-made Suunto Apps from the days of Movescount: interval timers, heart-rate displays and many more. They are other people’s work, so this app can’t include them: import suunto-apps/index.json from your own SuuntoLink. Without it, you still have the apps that you make yourself.',
          'Quelque 13 100 Suunto Apps toutes faites, du temps de Movescount : minuteurs d’intervalles, affichages de fréquence cardiaque et bien d’autres. C’est le travail d’autres personnes, cette app ne peut donc pas les fournir : importez suunto-apps/index.json depuis votre propre SuuntoLink. Sans lui, vous avez quand même les apps que vous créez.',
        )}
      </Words>
      {isKnown && <Words tone={apps ? 'success' : 'text'}>{apps ? `✓ ${summary}` : summary}</Words>}
      {error !== '' && <StatusLine text={error} tone="alert" />}
      <Row>
        <Button
          icon="download"
          variant="outline"
          grow={false}
          label={
            apps
              ? either('Import another copy', 'Importer une autre copie')
              : either('Import the catalogue', 'Importer le catalogue')
          }
          loading={isImporting}
          disabled={!isKnown}
          onPress={zone.importOwn}
        />
      </Row>
    </SettingsSection>
  );
}
