import { phone } from './phone.ts';

/** Lets the user pick, save and share files in the phone's own dialogs. */

export const GPX_TYPE = 'application/gpx+xml';

/** Returns the path of a private copy. Cancelling rejects with the code "GPX_PICK_CANCELLED". */
export const pickGpxFile = () => phone().fileDialogs.pickFile();
export const saveToDownloads = (path: string, fileName: string, mimeType = GPX_TYPE) =>
  phone().fileDialogs.saveToDownloads(path, fileName, mimeType);
export const saveFileAs = (path: string, suggestedName: string, mimeType: string) =>
  phone().fileDialogs.saveFileAs(path, suggestedName, mimeType);
export const shareFile = (path: string, mimeType = GPX_TYPE, isSaved = false) =>
  phone().fileDialogs.shareFile(path, mimeType, isSaved);
