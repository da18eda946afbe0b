import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { messageOf } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { useV3Theme, v3Spacing, v3Type } from '../../app/theme.tsx';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { createStore, useStore } from '../../base/store.ts';
import { MAP_PROVIDER_LABELS, type MapProviderKey } from '../../maps/mapProvider.ts';
import { countRegionTiles, type TileProgress } from '../../maps/tileCache.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { AreaMap, useAreaMap } from './AreaMap.tsx';
import { countText, defaultName, megabytesText } from './areaTexts.ts';
import {
  type AreaBox,
  bboxCorners,
  downloadArea,
  listRegions,
  TILE_BYTES_ESTIMATE,
} from './offlineRegions.ts';
import { SavedAreas } from './SavedAreas.tsx';

const OFFLINE_PROVIDERS: MapProviderKey[] = ['osm', 'cyclosm', 'ign'];

const DETAIL_LEVELS = [
  { label: 'Overview', zooms: [10, 11, 12, 13], hint: 'region / low detail' },
  { label: 'Standard', zooms: [12, 13, 14, 15], hint: 'city + streets' },
  { label: 'Detailed', zooms: [13, 14, 15, 16, 17], hint: 'every street & building' },
];

const MAX_REGION_TILES = 20_000;

/** A download goes on when the screen is left, and shows when it is opened again. */
const running = createStore<{ progress: TileProgress | null }>({ progress: null });
const setProgress = (progress: TileProgress | null) => running.set({ progress });

/** Keeps the map of chosen areas on the phone. */
export function OfflineMapsScreen() {
  const colors = useV3Theme();
  const { height } = useWindowDimensions();
  const map = useAreaMap();
  const [provider, setProvider] = useState<MapProviderKey>('osm');
  const [detail, setDetail] = useState(DETAIL_LEVELS[1]!);
  const [name, setName] = useState('');
  const { progress } = useStore(running);
  const [regions, , readRegions] = useReadOnFocus(listRegions, []);
  const isDownloading = progress !== null;
  useEffect(() => {
    if (isDownloading) return readRegions;
  }, [isDownloading, readRegions]);

  const { box } = map;
  const tileCount = box ? countRegionTiles(bboxCorners(box), detail.zooms, 0) : 0;
  const isTooLarge = tileCount > MAX_REGION_TILES;

  const download = async (bbox: AreaBox) => {
    setProgress({ done: 0, total: tileCount, failed: 0 });
    try {
      const area = { provider, bbox, zooms: detail.zooms };
      const result = await downloadArea(area, name.trim() || defaultName(bbox), setProgress);
      setName('');
      showAlert('Zone hors ligne', resultText(result));
    } catch (error) {
      showAlert('Échec du téléchargement', messageOf(error) || 'Impossible de télécharger cette zone.');
    }
    setProgress(null);
  };

  return (
    <View style={[styles.screen, { backgroundColor: colors.background }]}>
      <AreaMap map={map} style={{ height: Math.round(height * 0.46) }} />
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.panel}>
        <View role="radiogroup" aria-label="Map" style={styles.chips}>
          {OFFLINE_PROVIDERS.map((key) => (
            <PickChip
              key={key}
              role="radio"
              label={MAP_PROVIDER_LABELS[key]}
              picked={key === provider}
              onPress={() => {
                setProvider(key);
                map.setProvider(key);
              }}
            />
          ))}
        </View>
        <Text style={[styles.label, { color: colors.text }]}>Detail</Text>
        <View role="radiogroup" aria-label="Detail" style={styles.chips}>
          {DETAIL_LEVELS.map((level) => (
            <PickChip
              key={level.label}
              role="radio"
              label={level.label}
              picked={level === detail}
              onPress={() => setDetail(level)}
            />
          ))}
        </View>
        <Text style={[styles.text, { color: colors.mutedText }]}>
          {`${detail.hint} · zoom ${detail.zooms[0]}–${detail.zooms.at(-1)}`}
        </Text>
        <Text style={[styles.estimate, { color: isTooLarge ? colors.warning : colors.text }]}>
          {box
            ? `≈ ${countText(tileCount)} tiles · ~${megabytesText(tileCount * TILE_BYTES_ESTIMATE)}`
            : 'Move the map to pick an area'}
        </Text>
        {isTooLarge && (
          <Text style={[styles.text, { color: colors.warning }]}>
            Too large — zoom in or choose a lower detail.
          </Text>
        )}
        <FieldRow
          icon="map"
          placeholder={box ? defaultName(box) : 'Area name'}
          accessibilityLabel="Area name"
          value={name}
          onChangeText={setName}
        />
        {progress ? (
          <DownloadProgress progress={progress} />
        ) : (
          <Button
            icon="backup"
            label="Télécharger cette zone"
            disabled={!box || isTooLarge}
            onPress={() => box && download(box)}
            style={styles.download}
          />
        )}
        <SavedAreas regions={regions} onShow={map.flyToBox} onDeleted={readRegions} />
      </ScrollView>
    </View>
  );
}

function resultText({ done, total, failed }: TileProgress): string {
  return failed
    ? `Saved ${done - failed} of ${total} tiles (${failed} failed — try again on better signal).`
    : `Saved ${done} tiles for offline use.`;
}

function DownloadProgress({ progress: { done, total, failed } }: { progress: TileProgress }) {
  const colors = useV3Theme();
  const percent = total ? Math.round((done / total) * 100) : 0;
  return (
    <View style={styles.download}>
      <View
        role="progressbar"
        aria-label="Download"
        aria-valuenow={percent}
        aria-valuemin={0}
        aria-valuemax={100}
        style={[styles.track, { backgroundColor: colors.border }]}
      >
        <View style={[styles.bar, { width: `${percent}%`, backgroundColor: colors.primary }]} />
      </View>
      <Text style={[styles.text, { color: colors.mutedText }]}>
        {`Downloading ${done}/${total}${failed ? ` · ${failed} failed` : ''}`}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, minHeight: 0 },
  panel: { width: '100%', maxWidth: 720, alignSelf: 'center', padding: v3Spacing.medium },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  label: { marginTop: 16, marginBottom: 8, fontSize: v3Type.body, fontWeight: '700' },
  text: { marginTop: 8, fontSize: v3Type.label },
  estimate: { marginTop: 12, fontSize: v3Type.subtitle, fontWeight: '600' },
  download: { marginTop: 12 },
  track: { height: 8, borderRadius: 4, overflow: 'hidden' },
  bar: { height: 8 },
});
