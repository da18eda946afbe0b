import { useEffect, useState } from 'react';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { either } from '../../../base/language.ts';
import { useStore } from '../../../base/store.ts';
import { phone } from '../../../phone/phone.ts';
import { createAppZone } from '../../../workouts/watchapps/appZone.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

/** The settings come up first. */
const READ_AFTER_MS = 300;

/** The user's own catalogue of watch apps. */
export function CatalogSection(frame: SectionFrame) {
  const [zone] = useState(createAppZone);
  const { apps, isKnown, isImporting, error } = useStore(zone);
  useEffect(() => phone().clock.after(READ_AFTER_MS, zone.open), [zone]);
  const summary = apps
    ? either(`Imported - ${apps.length} apps available`, `Importé - ${apps.length} applis disponibles`)
    : either(
        'Not imported - only the apps you create are available',
        'Non importé - seules les applis que vous créez sont disponibles',
      );
  return (
    <SettingsSection
      title={either('Suunto Apps Catalog', 'Catalogue de Suunto Apps')}
      icon="download"
      summary={isKnown ? summary : undefined}
      {...frame}
    >
      <Words as="small" tone="muted">
        {either(
          "The official catalog of ~13,100 pre-compiled Suunto Apps - interval timers, HR-zone displays, and thousands of Movescount-era community apps. This app never ships or downloads it (most of it is other people's own work, not ours to redistribute) - import your own copy of suunto-apps/index.json from your own SuuntoLink installation instead. Suunto stopped updating this file when Movescount was retired, so any copy you have is the same copy - there's nothing to keep up to date. If you don't import it, you'll still have every app you create yourself in the Workout Builder - you just won't have this existing catalog to browse and install from too.",
          'Le catalogue officiel d’environ 13 100 Suunto Apps déjà compilées : minuteurs d’intervalles, affichages de zones FC et des milliers d’apps de la communauté de l’époque Movescount. Cette appli ne le fournit ni ne le télécharge jamais (la plupart sont l’œuvre d’autres personnes, pas à nous de les redistribuer) : importez plutôt votre propre copie de suunto-apps/index.json depuis votre installation de SuuntoLink. Suunto ne met plus ce fichier à jour depuis la fin de Movescount : toutes les copies se valent. Sans lui, vous gardez toutes les applis que vous créez dans le créateur de séances ; il vous manque seulement ce catalogue à parcourir.',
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
              : either('Import the catalog', 'Importer le catalogue')
          }
          loading={isImporting}
          disabled={!isKnown}
          onPress={zone.importOwn}
        />
      </Row>
    </SettingsSection>
  );
}
