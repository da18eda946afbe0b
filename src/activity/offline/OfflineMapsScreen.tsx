import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { messageOf } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { ProgressBar } from '../../app/kit/ProgressBar.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { spacing, useColors } from '../../app/theme.tsx';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { sizeText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { createStore, useStore } from '../../base/store.ts';
import { MAP_PROVIDER_KEYS, type MapProviderKey, mapProviderOf } from '../../maps/mapProvider.ts';
import { countRegionTiles, TILE_BYTES_ESTIMATE, type TileProgress } from '../../maps/tileCache.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { perPhone } from '../../phone/phone.ts';
import { AreaMap, useAreaMap } from './AreaMap.tsx';
import { nameOf } from './areaName.ts';
import { type AreaBox, bboxCorners, downloadArea, listRegions } from './offlineRegions.ts';
import { SavedAreas } from './SavedAreas.tsx';

const isRegional = (key: MapProviderKey) => mapProviderOf(key).isRegional ?? false;

/** Those of the whole world first: an area may lie anywhere. */
const OFFLINE_PROVIDERS = [
  ...MAP_PROVIDER_KEYS.filter((key) => !isRegional(key)),
  ...MAP_PROVIDER_KEYS.filter(isRegional),
];

const DETAIL_LEVELS = [
  {
    label: either('Overview', 'Aperçu'),
    zooms: [10, 11, 12, 13],
    hint: either('region / low detail', 'région / peu de détails'),
  },
  {
    label: 'Standard',
    zooms: [12, 13, 14, 15],
    hint: either('city + streets', 'ville + rues'),
  },
  {
    label: either('Detailed', 'Détaillé'),
    zooms: [13, 14, 15, 16, 17],
    hint: either('every street & building', 'chaque rue et bâtiment'),
  },
];

const MAX_REGION_TILES = 20_000;

/** A download goes on when the screen is left, and shows when it is opened again. */
const running = perPhone(() => createStore<{ progress: TileProgress | null }>({ progress: null }));
const setProgress = (progress: TileProgress | null) => running().set({ progress });

/** Keeps the map of chosen areas on the phone. */
export function OfflineMapsScreen() {
  const colors = useColors();
  const { height } = useWindowDimensions();
  const map = useAreaMap();
  const [detail, setDetail] = useState(DETAIL_LEVELS[1]!);
  const [name, setName] = useState('');
  const { progress } = useStore(running());
  const [regions, , readRegions] = useReadOnFocus(listRegions, []);
  const isDownloading = progress !== null;
  useEffect(() => {
    if (isDownloading) return readRegions;
  }, [isDownloading, readRegions]);

  const { box, provider } = map;
  const tileCount = box ? countRegionTiles(bboxCorners(box), detail.zooms, 0) : 0;
  const isTooLarge = tileCount > MAX_REGION_TILES;

  const download = async (bbox: AreaBox, provider: MapProviderKey) => {
    setProgress({ done: 0, total: tileCount, failed: 0 });
    try {
      const area = { provider, bbox, zooms: detail.zooms };
      const result = await downloadArea(area, name.trim() || (await nameOf(bbox)), setProgress);
      setName('');
      if (!result.isFull) showAlert(either('Offline area', 'Zone hors ligne'), resultText(result));
    } catch (error) {
      showAlert(
        either('Download failed', 'Échec du téléchargement'),
        messageOf(error) ||
          either('This area could not be downloaded.', 'Impossible de télécharger cette zone.'),
      );
    }
    setProgress(null);
  };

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
        <Words as="strong">{either('Detail', 'Détail')}</Words>
        <ChoiceChips
          label={either('Detail', 'Détail')}
          choices={DETAIL_LEVELS.map(({ label }) => ({ value: label, label }))}
          value={detail.label}
          onChoose={(label) => setDetail(DETAIL_LEVELS.find((level) => level.label === label)!)}
        />
        <Words as="small" tone="muted">
          {detail.hint}
        </Words>
        <Words as="strong" tone={isTooLarge ? 'warning' : 'text'}>
          {box
            ? either(
                `About ${sizeText(tileCount * TILE_BYTES_ESTIMATE)}`,
                `Environ ${sizeText(tileCount * TILE_BYTES_ESTIMATE)}`,
              )
            : either('Move the map to pick an area', 'Déplacez la carte pour choisir une zone')}
        </Words>
        {isTooLarge && (
          <Words as="small" tone="warning">
            {either(
              'Too large — zoom in or choose a lower detail.',
              'Trop grand : zoomez ou choisissez moins de détails.',
            )}
          </Words>
        )}
        <FieldRow
          icon="map"
          placeholder={either('Area name', 'Nom de la zone')}
          accessibilityLabel={either('Area name', 'Nom de la zone')}
          value={name}
          onChangeText={setName}
        />
        {progress ? (
          <DownloadProgress progress={progress} />
        ) : (
          <Button
            icon="backup"
            label={either('Download this area', 'Télécharger cette zone')}
            disabled={!box || !provider || isTooLarge}
            onPress={() => box && provider && download(box, provider)}
          />
        )}
        <SavedAreas regions={regions} onShow={map.flyToBox} onDeleted={readRegions} />
      </ScrollView>
    </View>
  );
}

/** Rounded down: what isn't whole is no 100. */
const percentOf = (part: number, total: number): number => (total ? Math.floor((100 * part) / total) : 0);

function resultText({ done, total, failed }: TileProgress): string {
  return failed
    ? either(
        `Only ${percentOf(done - failed, total)}% of this area could be saved. Try again with a better connection.`,
        `Seuls ${percentOf(done - failed, total)} % de cette zone ont pu être enregistrés. Réessayez avec un meilleur réseau.`,
      )
    : either('This area is now available offline.', 'Cette zone est maintenant disponible hors ligne.');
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
