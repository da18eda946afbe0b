import { fitToGpx } from '../../library/formats/fitActivity.ts';
import { convertSmlFileToGpx } from '../../library/formats/smlToGpx.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { GPX_TYPE } from '../../phone/userFiles.ts';

const isGpx = (path: string): boolean => /\.gpx$/i.test(path);

/** The format of the device's own file; null where there is only a track. */
export const ownForm = (source: string | null | undefined): 'FIT' | 'SML' | null =>
  !source || isGpx(source) ? null : /\.fit$/i.test(source) ? 'FIT' : 'SML';

export function typeOf(path: string): string {
  if (isGpx(path)) return GPX_TYPE;
  return /\.fit$/i.test(path) ? 'application/octet-stream' : 'application/xml';
}

/**
 * Makes a GPX file for export from the activity's source file, whatever its format. Speeds from a FIT file are
 * included.
 */
export async function makeGpxFromSml(source: string): Promise<{ path: string; fileName: string }> {
  const { files } = phone();
  const stem = fileNameOf(source).replace(/\.(sml|fit|gpx)$/i, '');
  const fileName = `${stem}.gpx`;
  const path = `${files.documents}/exports/${fileName}`;
  await files.copy(await gpxOf(source, stem), path);
  return { path, fileName };
}

async function gpxOf(source: string, stem: string): Promise<string> {
  if (isGpx(source)) return source;
  if (!/\.fit$/i.test(source)) return (await convertSmlFileToGpx(source, stem)).path;
  const { files } = phone();
  const path = `${files.caches}/${stem}_from_fit.gpx`;
  await files.writeText(path, fitToGpx(await files.readBytes(source), stem));
  return path;
}
