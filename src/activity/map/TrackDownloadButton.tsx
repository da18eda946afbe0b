/*
 * Offers a button that saves the map tiles around an activity's track. A press takes the map's
 * current provider, puts a box around the track's points and counts the tiles in it, then either
 * starts the download or asks first. `progress` ties the download to the button, which shows it
 * and can't be pressed while it is set.
 */
import { useState } from 'react';
import { t } from '../../app/texts/texts.ts';
import { percentText, sizeText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { DEFAULT_MAP_PROVIDER, mayDownload } from '../../maps/mapProvider.ts';
import { countRegionTiles, TILE_BYTES_ESTIMATE, type TileProgress } from '../../maps/tileCache.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { downloadAndReport } from '../offline/downloadAndReport.ts';
import { noDownloadText, percentOf } from '../offline/downloadWords.ts';
import { type Area, bboxAround, bboxCorners } from '../offline/offlineRegions.ts';
import type { ActivityMap } from './activityMap.ts';
import { FloatingButton } from './FloatingButton.tsx';
import type { ReplayPoints } from './page/trackPosition.ts';

/**
 * The count and the download both use these levels, so the size in the question covers what is
 * fetched.
 */
const ZOOMS = [13, 14, 15, 16];
/**
 * Exactly 20,000 tiles still download without a question.
 */
const ASK_FROM_TILES = 20_000;
const RESULT_SHOWS_MS = 1500;

interface TrackDownloadButtonProps {
  map: ActivityMap;
  points: ReplayPoints;
  /** The name for the list of saved areas. */
  name: string;
  isSmall?: boolean;
}

/** Saves the map around the track on the phone. */
export function TrackDownloadButton({ map, points, name, isSmall }: TrackDownloadButtonProps) {
  const [progress, setProgress] = useState<TileProgress | null>(null);

  const download = async (area: Area) => {
    await downloadAndReport(area, () => name, setProgress);
    phone().clock.after(RESULT_SHOWS_MS, () => setProgress(null));
  };
  const start = () => {
    // The map's provider is null until it has been read, so an early press uses the default.
    const provider = map.get().provider ?? DEFAULT_MAP_PROVIDER;
    if (!mayDownload(provider)) return showAlert(t.offlineMapTitle, noDownloadText(provider));
    // The points are parallel arrays, in which one index gives the latitude and longitude of the
    // same place.
    const places = Array.from(points.lat, (lat, at) => ({ lat, lon: points.lon[at]! }));
    const area = { provider, bbox: bboxAround(places), zooms: ZOOMS };
    const count = countRegionTiles(bboxCorners(area.bbox), ZOOMS, 0);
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

/**
 * Without a total there is no share to show. The ellipsis still counts as a busy text, so the
 * button stays disabled.
 */
const progressText = ({ done, total }: TileProgress): string =>
  total ? percentText(percentOf(done, total)) : '…';

function askFirst(count: number, download: () => void): void {
  const size = sizeText(count * TILE_BYTES_ESTIMATE);
  showAlert(
    t.offlineMapTitle,
    either(
      `This map needs about ${size}. The download may take a while.`,
      `Cette carte occupe environ ${size}. Le téléchargement peut être long.`,
    ),
    [
      { text: t.cancel, style: 'cancel' },
      { text: either('Download', 'Télécharger'), onPress: download },
    ],
  );
}
