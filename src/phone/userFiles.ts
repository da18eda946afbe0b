import { phone } from './phone.ts';

/** Files that the user picks, keeps or sends on, with the dialogs of the phone. */

export const GPX_TYPE = 'application/gpx+xml';

/** The path of a private copy; a cancel rejects with the code "GPX_PICK_CANCELLED". */
export const pickGpxFile = () => phone().fileDialogs.pickFile();
export const saveToDownloads = (path: string, fileName: string, mimeType = GPX_TYPE) =>
  phone().fileDialogs.saveToDownloads(path, fileName, mimeType);
export const saveFileAs = (path: string, suggestedName: string, mimeType: string) =>
  phone().fileDialogs.saveFileAs(path, suggestedName, mimeType);
export const shareFile = (path: string, mimeType = GPX_TYPE, isSaved = false) =>
  phone().fileDialogs.shareFile(path, mimeType, isSaved);
