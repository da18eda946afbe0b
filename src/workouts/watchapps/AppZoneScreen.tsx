/*
 * Shows the catalogue in whichever state it is: unavailable, still loading, not yet imported, or
 * ready to browse. The zone store holds the apps and the import state, and the screen itself only
 * remembers which app was chosen. Choosing an app opens the install sheet over the list, and
 * closing the sheet clears the choice.
 */
import { useEffect, useState } from 'react';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { LoadingFace } from '../../app/kit/faces.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { AppList } from './AppList.tsx';
import { createAppZone } from './appZone.ts';
import { isCatalogAvailable } from './catalogue.ts';
import type { CatalogEntry } from './catalogueIndex.ts';
import { InstallSheet } from './InstallSheet.tsx';
import { installApp } from './installApp.ts';

/** The user's catalogue of watch apps, each of which can be installed on the watch. */
export function AppZoneScreen() {
  // The function itself is passed, so React calls it for the first render only and the screen
  // keeps one zone for its whole life.
  const [zone] = useState(createAppZone);
  const [chosen, choose] = useState<CatalogEntry | null>(null);
  const { apps, isKnown, isImporting } = useStore(zone);
  const importOwn = async () => {
    const count = await zone.importOwn();
    // Read from the store after the import, because the values taken during render are from before
    // it.
    const { error } = zone.get();
    // A count of 0 is still reported as an import. Null without an error shows no message at all.
    if (count !== null) showAlert(t.experimentalAppZone, t.appZoneImported(count));
    else if (error) showAlert(t.appZoneImportFailed, error);
  };
  useEffect(() => {
    zone.open();
  }, [zone]);

  if (!isCatalogAvailable()) {
    return (
      <Page>
        <Section>
          <Words tone="warning">{t.appZoneNativeMissing}</Words>
        </Section>
      </Page>
    );
  }
  // Has to come before the test for apps, or the import page would appear while it is still
  // unknown whether a catalogue exists.
  if (!isKnown) return <LoadingFace />;
  // An empty array counts as a catalogue here and goes on to the list.
  if (!apps) return <NoCatalogue isImporting={isImporting} onImport={importOwn} />;
  return (
    <>
      <AppList apps={apps} onChoose={choose} isImporting={isImporting} onImport={importOwn} />
      {chosen && (
        <InstallSheet
          title={t.appZoneInstallTitle(chosen.name)}
          alertTitle={t.experimentalAppZone}
          install={(place, report) => installApp(chosen, place, report)}
          onClose={() => choose(null)}
        />
      )}
    </>
  );
}

function NoCatalogue({ isImporting, onImport }: { isImporting: boolean; onImport(): void }) {
  return (
    <Page>
      <Section title={t.appZoneNoCatalogTitle} icon="apps">
        <Words tone="muted">{t.appZoneInstructions}</Words>
        <Button label={t.appZoneImportBtn} disabled={isImporting} onPress={onImport} />
        {isImporting && <BusyLine text={t.appZoneImporting} />}
      </Section>
    </Page>
  );
}
