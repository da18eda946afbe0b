/*
 * Turns the framed part of the map and a chosen level of detail into a download of map tiles, and
 * refuses areas with too many. The tile count is worked out anew on each render, and gives both
 * the size shown and the limit that disables the button. Progress goes to a store outside the
 * component, where the screen reads it to show a bar in place of this form.
 */
import { useState } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { sizeText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import type { MapProviderKey } from '../../maps/mapProvider.ts';
import { countRegionTiles, TILE_BYTES_ESTIMATE, type TileProgress } from '../../maps/tileCache.ts';
import { perPhone } from '../../phone/phone.ts';
import type { MapBounds } from '../panel/mapHooks.ts';
import { nameOf } from './areaName.ts';
import { downloadAndReport } from './downloadAndReport.ts';
import { type Area, bboxCorners } from './offlineRegions.ts';

/**
 * Each zoom has four times the tiles of the one before. An area of exactly one tile at zoom 12
 * takes 1 + 4 + 16 + 64 = 85 tiles at the second level, and 4 + 16 + 64 + 256 + 1024 = 1364 at the
 * third. The labels must differ, because a chosen chip finds its level by the label.
 */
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

/** A download continues after the screen is closed, and is shown when it is opened again. */
export const running = perPhone(() => createStore<{ progress: TileProgress | null }>({ progress: null }));
const setProgress = (progress: TileProgress | null) => running().set({ progress });

async function download(area: Area, name: string): Promise<void> {
  // An empty name is replaced by one made from the area's bounds, but only when the name is asked
  // for.
  await downloadAndReport(area, () => name || nameOf(area.bbox), setProgress);
  // Null ends the download for the screen, which then brings back the form and reads the saved
  // areas again.
  setProgress(null);
}

interface AreaFormProps {
  /** The area in the map's frame; null until the map has loaded. */
  box: MapBounds | null;
  /**
   * The screen shows the form only for a provider whose maps may be downloaded.
   */
  provider: MapProviderKey;
}

/** Lets the user choose the detail and name of the framed area, and download it. */
export function AreaForm({ box, provider }: AreaFormProps) {
  const [{ label, zooms, hint }, setDetail] = useState(DETAIL_LEVELS[1]!);
  const [name, setName] = useState('');
  // Without a box the count is 0, which isn't too large, so the button has to test `box` as well.
  const tileCount = box ? countRegionTiles(bboxCorners(box), zooms, 0) : 0;
  const isTooLarge = tileCount > MAX_REGION_TILES;
  const size = sizeText(tileCount * TILE_BYTES_ESTIMATE);
  const start = (bbox: MapBounds) => download({ provider, bbox, zooms }, name.trim()).then(() => setName(''));
  return (
    <>
      <Words as="strong">{either('Detail', 'Détail')}</Words>
      <ChoiceChips
        label={either('Detail', 'Détail')}
        choices={DETAIL_LEVELS.map((level) => ({ value: level.label, label: level.label }))}
        value={label}
        onChoose={(chosen) => setDetail(DETAIL_LEVELS.find((level) => level.label === chosen)!)}
      />
      <Words as="small" tone="muted">
        {hint}
      </Words>
      <Words as="strong" tone={isTooLarge ? 'warning' : 'text'}>
        {box
          ? either(`About ${size}`, `Environ ${size}`)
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
      <Button
        icon="download"
        label={either('Download this area', 'Télécharger cette zone')}
        disabled={!box || isTooLarge}
        onPress={() => box && start(box)}
      />
    </>
  );
}
