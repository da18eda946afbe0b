/*
 * Runs the download of an area and turns its outcome into at most one dialog. Progress goes
 * straight through to the caller, while the final `TileProgress` decides between the texts for
 * complete, partial and troubled downloads. A rejection, which also covers a failing `nameOf`,
 * ends in the error dialog, so callers get no rejection from the download itself.
 */
import { showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import type { MapProviderKey } from '../../maps/mapProvider.ts';
import type { TileProgress } from '../../maps/tileCache.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { percentOf, troubleText } from './downloadWords.ts';
import { type Area, downloadArea } from './offlineRegions.ts';

/** Downloads an area and shows the user how it went. */
export async function downloadAndReport(
  area: Area,
  nameOf: () => string | Promise<string>,
  onProgress: (progress: TileProgress) => void,
): Promise<void> {
  // Shows progress at once, since `downloadArea` may first wait for a running deletion.
  onProgress({ done: 0, total: 0, failed: 0 });
  try {
    const result = await downloadArea(area, nameOf, onProgress);
    if (!result.isFull) showAlert(t.offlineMapTitle, resultText(area.provider, result));
  } catch (error) {
    showError(error, either('Download failed', 'Échec du téléchargement'));
  }
}

function resultText(provider: MapProviderKey, { done, total, failed, trouble }: TileProgress): string {
  // `done` includes the failed tiles, so they are subtracted: 200 done with 50 failed out of 400
  // gives 37.
  const percent = percentOf(done - failed, total);
  if (!trouble) return failed ? t.offlineMapPartial(percent) : t.offlineMapDone;
  const saved = either(
    ` ${percent}% of the map was saved.`,
    ` ${percent} % de la carte ont été enregistrés.`,
  );
  // At 0 percent the sentence about the saved part is left out.
  return troubleText(provider, trouble) + (percent ? saved : '');
}
