import { fileStem } from '../base/fileNames.ts';
import { phone } from '../phone/phone.ts';
import { saveToDownloads } from '../phone/userFiles.ts';

export const gpxFileName = (name: string, fallback: string): string => `${fileStem(name) || fallback}.gpx`;

/** Saves a GPX text to the phone's Downloads. Returns the path of the app's own copy. */
export async function saveGpx(fileName: string, gpx: string): Promise<string> {
  const { files } = phone();
  const path = `${files.caches}/${fileName}`;
  await files.writeText(path, gpx);
  await saveToDownloads(path, fileName);
  return path;
}
