import { useState } from 'react';
import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { sizeText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { DEFAULT_MAP_PROVIDER } from '../../maps/mapProvider.ts';
import {
  type AreaPoint,
  countRegionTiles,
  downloadRegion,
  TILE_BYTES_ESTIMATE,
  type TileProgress,
} from '../../maps/tileCache.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import type { ActivityMap } from './activityMap.ts';
import { FloatingButton } from './FloatingButton.tsx';
import type { ReplayPoints } from './page/trackPosition.ts';

const ZOOMS = [13, 14, 15, 16];
const ASK_FROM_TILES = 20_000;
const RESULT_SHOWS_MS = 1500;

interface TrackDownloadButtonProps {
  map: ActivityMap;
  points: ReplayPoints;
  isSmall?: boolean;
}

/** Keeps the map around the track on the phone. */
export function TrackDownloadButton({ map, points, isSmall }: TrackDownloadButtonProps) {
  const [progress, setProgress] = useState<TileProgress | null>(null);

  const download = async (area: AreaPoint[]) => {
    setProgress({ done: 0, total: 0, failed: 0 });
    try {
      const provider = map.get().provider ?? DEFAULT_MAP_PROVIDER;
      const { total, failed, isFull } = await downloadRegion(provider, area, ZOOMS, setProgress);
      const percent = Math.floor((100 * (total - failed)) / total);
      const text = failed ? t.offlineMapPartial(percent) : t.offlineMapDone;
      if (!isFull) showAlert(t.offlineMapTitle, text);
    } catch (error) {
      showAlert(t.offlineMapTitle, messageOf(error));
    }
    phone().clock.after(RESULT_SHOWS_MS, () => setProgress(null));
  };
  const start = () => {
    const area = Array.from(points.lat, (lat, at) => ({ lat, lon: points.lon[at]! }));
    const count = countRegionTiles(area, ZOOMS);
    if (count > ASK_FROM_TILES) askFirst(count, () => download(area));
    else download(area);
  };

  return (
    <FloatingButton
      icon="map"
      label={either('Offline\nmaps', 'Cartes\nhors ligne')}
      isSmall={isSmall}
      busyText={progress && progressText(progress)}
      onPress={start}
    />
  );
}

const progressText = ({ done, total }: TileProgress): string =>
  total ? `${Math.round((done / total) * 100)}%` : '…';

function askFirst(count: number, download: () => void): void {
  const size = sizeText(count * TILE_BYTES_ESTIMATE);
  showAlert(
    t.offlineMapTitle,
    either(
      `This map needs about ${size}. The download may take long.`,
      `Cette carte occupe environ ${size}. Le téléchargement peut être long.`,
    ),
    [
      { text: t.cancel, style: 'cancel' },
      { text: either('Download', 'Télécharger'), onPress: download },
    ],
  );
}
