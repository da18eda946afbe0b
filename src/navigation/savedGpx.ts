import { phone } from '../phone/phone.ts';
import { saveToDownloads } from '../phone/userFiles.ts';

/** A file name may not hold these. */
const REFUSED = /[\\/:*?"<>|]/g;

export const gpxFileName = (name: string, fallback: string): string =>
  `${name.replace(REFUSED, '_') || fallback}.gpx`;

/** Puts a GPX text into the phone's Downloads; answers the path of the app's own copy. */
export async function saveGpx(fileName: string, gpx: string): Promise<string> {
  const { files } = phone();
  const path = `${files.caches}/${fileName}`;
  await files.writeText(path, gpx);
  await saveToDownloads(path, fileName);
  return path;
}
