/*
 * Turns the track in the Home state into GPX, writes it to the cache folder and saves it to
 * Downloads from there. An alert tells the outcome.
 */
import { messageOf } from '../app/errors.ts';
import { t } from '../app/texts/texts.ts';
import { deviceLogToGpx, realTrackPoints } from '../devices/sync/dedozevLog.ts';
import type { Clock } from '../phone/clock.ts';
import { showAlert } from '../phone/dialogs.ts';
import { phone } from '../phone/phone.ts';
import { saveToDownloads } from '../phone/userFiles.ts';
import type { HomeStore } from './homeState.ts';

/** Saves the track that a Dedozev holds to the phone's Downloads. */
export async function handleExportDedozevTrack(state: HomeStore, clock: Clock): Promise<void> {
  const { deviceLog, isExporting } = state.get();
  if (!deviceLog || isExporting) return;
  // Set before the first await, so a second tap during the export returns above.
  state.set({ isExporting: true });
  const tell = (text: string) => showAlert(t.homeDedozevTrackTitle, text);
  try {
    const points = realTrackPoints(deviceLog);
    const time = points[0]?.time ?? '';
    const gpx = deviceLogToGpx(deviceLog, `Dedozev ${time}`.trim());
    if (!gpx) return tell(t.homeDedozevExportEmpty);
    // Without a time in the first point, the current time names the file: 2024-06-03T09:00:00.000Z
    // becomes 2024-06-03T09-00-00-000Z.
    const stem = (time || new Date(clock.now()).toISOString()).replace(/[:./\\]/g, '-');
    const fileName = `dedozev_${stem}.gpx`;
    const path = `${phone().files.caches}/${fileName}`;
    await phone().files.writeText(path, gpx);
    await saveToDownloads(path, fileName);
    tell(t.homeDedozevExportDone(points.length));
  } catch (error) {
    tell(messageOf(error) || t.unknownError);
  } finally {
    // Also runs after the early return for an empty track, so another export can start.
    state.set({ isExporting: false });
  }
}
