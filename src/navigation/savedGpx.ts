import { phone } from '../phone/phone.ts';
import { saveToDownloads } from '../phone/userFiles.ts';

/** A name as every file system takes it; "" when nothing of it is left. */
export const fileStem = (name: string): string =>
  name
    .replace(/[\\/:*?"<>|]/g, '_')
    .replace(/\p{Cc}+/gu, ' ')
    .replace(/^[\s.]+|[\s.]+$/g, '');

export const gpxFileName = (name: string, fallback: string): string => `${fileStem(name) || fallback}.gpx`;

/** Puts a GPX text into the phone's Downloads; answers the path of the app's own copy. */
export async function saveGpx(fileName: string, gpx: string): Promise<string> {
  const { files } = phone();
  const path = `${files.caches}/${fileName}`;
  await files.writeText(path, gpx);
  await saveToDownloads(path, fileName);
  return path;
}
