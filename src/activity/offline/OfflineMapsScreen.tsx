/*
 * Joins the map, the choice of provider, the download form and the saved areas into one screen.
 * One hook holds the provider and the framed box, and the parts below the map read them from there
 * or change the map through it. The download's progress comes from a store that outlives the
 * screen, and while it isn't null, a bar takes the place of the form.
 */
import { useEffect } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { ProgressBar } from '../../app/kit/ProgressBar.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { spacing, useColors } from '../../app/theme.tsx';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import {
  MAP_PROVIDER_KEYS,
  type MapProviderKey,
  mapProviderOf,
  mayDownload,
} from '../../maps/mapProvider.ts';
import type { TileProgress } from '../../maps/tileCache.ts';
import { AreaForm, running } from './AreaForm.tsx';
import { AreaMap, useAreaMap } from './AreaMap.tsx';
import { noDownloadText, percentOf } from './downloadWords.ts';
import { listRegions } from './offlineRegions.ts';
import { SavedAreas } from './SavedAreas.tsx';

/**
 * A provider without the flag counts as worldwide.
 */
const isRegional = (key: MapProviderKey) => mapProviderOf(key).isRegional ?? false;

/** Worldwide maps first, because an area may be anywhere. */
const OFFLINE_PROVIDERS = [
  ...MAP_PROVIDER_KEYS.filter((key) => !isRegional(key)),
  ...MAP_PROVIDER_KEYS.filter(isRegional),
];

/** Saves the map of chosen areas on the phone. */
export function OfflineMapsScreen() {
  const colors = useColors();
  const { height } = useWindowDimensions();
  const map = useAreaMap();
  const { progress } = useStore(running());
  const [regions, , readRegions] = useReadOnFocus(listRegions, []);
  // As a boolean, this changes only when a download starts or ends, so the effect below doesn't
  // run again at each step of progress.
  const isDownloading = progress !== null;
  useEffect(() => {
    // `readRegions` isn't called here but returned as the effect's cleanup. React runs it when
    // `isDownloading` turns from true to false, so the list is read again once the download is
    // over. It also runs if the screen is closed during a download.
    if (isDownloading) return readRegions;
  }, [isDownloading, readRegions]);

  const { box, provider } = map;
  // The provider is null until it has been read. Until then, neither the form nor the text about
  // maps that can't be downloaded is shown.
  const isAllowed = !!provider && mayDownload(provider);
  return (
    <View style={[styles.screen, { backgroundColor: colors.background }]}>
      <AreaMap map={map} style={{ height: Math.round(height * 0.46) }} />
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.panel}>
        <ChoiceChips
          label={either('Map', 'Carte')}
          choices={OFFLINE_PROVIDERS.map((key) => ({ value: key, label: mapProviderOf(key).label }))}
          value={provider}
          onChoose={map.setProvider}
        />
        {provider && !isAllowed && <Words tone="muted">{noDownloadText(provider)}</Words>}
        {progress && <DownloadProgress progress={progress} />}
        {isAllowed && !progress && <AreaForm box={box} provider={provider} />}
        <SavedAreas regions={regions} canAdd={isAllowed} onShow={map.showArea} onDeleted={readRegions} />
      </ScrollView>
    </View>
  );
}

function DownloadProgress({ progress: { done, total } }: { progress: TileProgress }) {
  return (
    <Stack gap={8}>
      <ProgressBar label={either('Download', 'Téléchargement')} percent={percentOf(done, total)} />
      <Words as="small" tone="muted">
        {either(`Downloading, ${percentOf(done, total)}%`, `Téléchargement, ${percentOf(done, total)} %`)}
      </Words>
    </Stack>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, minHeight: 0 },
  panel: { width: '100%', maxWidth: 720, alignSelf: 'center', gap: 10, padding: spacing.medium },
});
