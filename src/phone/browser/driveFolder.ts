import { CodedError } from '../nativeModules.ts';
import { texts } from './texts.ts';

/**
 * Reads and writes files on a drive that the person has picked. Renames nothing, and deletes only what the app wrote
 * itself.
 */

export type DriveFolder = FileSystemDirectoryHandle;

const named = (error: unknown, ...names: string[]) => error instanceof Error && names.includes(error.name);

async function folderAt(drive: DriveFolder, path: string, create = false): Promise<DriveFolder> {
  let folder = drive;
  for (const name of path.split('/').filter(Boolean)) {
    folder = await folder.getDirectoryHandle(name, { create });
  }
  return folder;
}

function split(path: string): [folder: string, name: string] {
  const at = path.lastIndexOf('/');
  return [path.slice(0, Math.max(0, at)), path.slice(at + 1)];
}

/** False if the drive was pulled out or the person has withdrawn the permission. */
export async function isThere(drive: DriveFolder): Promise<boolean> {
  try {
    for await (const _ of drive.keys()) break;
    return true;
  } catch {
    return false;
  }
}

async function fileAt(drive: DriveFolder, path: string): Promise<File> {
  const [folder, name] = split(path);
  return (await (await folderAt(drive, folder)).getFileHandle(name)).getFile();
}

/** A text that changes with the file; null if the file doesn't exist. */
export async function versionOnDrive(drive: DriveFolder, path: string): Promise<string | null> {
  try {
    const { lastModified, size } = await fileAt(drive, path);
    return `${lastModified} ${size}`;
  } catch {
    return null;
  }
}

/** Null if there is none. */
export async function readDriveFile(drive: DriveFolder, path: string): Promise<Uint8Array | null> {
  try {
    return new Uint8Array(await (await fileAt(drive, path)).arrayBuffer());
  } catch (error) {
    if (named(error, 'NotFoundError', 'TypeMismatchError') && (await isThere(drive))) return null;
    throw driveFailure(error);
  }
}

/** Names of files and folders; empty for a folder that doesn't exist. */
export async function namesOnDrive(drive: DriveFolder, path: string): Promise<string[]> {
  const names: string[] = [];
  try {
    for await (const name of (await folderAt(drive, path)).keys()) names.push(name);
    return names;
  } catch (error) {
    if (named(error, 'NotFoundError', 'TypeMismatchError') && (await isThere(drive))) return [];
    throw driveFailure(error);
  }
}

/** The browser writes to a temporary file and replaces the old one at the end. */
export async function writeDriveFile(
  drive: DriveFolder,
  path: string,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<void> {
  const [folderPath, name] = split(path);
  try {
    const folder = await folderAt(drive, folderPath, true);
    const isNew = await folder.getFileHandle(name).then(
      () => false,
      (error) => {
        if (named(error, 'NotFoundError')) return true;
        throw error;
      },
    );
    const file = await folder.getFileHandle(name, { create: true });
    try {
      const stream = await file.createWritable();
      await stream.write(bytes);
      await stream.close();
    } catch (error) {
      // The file created for this write would be left behind empty.
      if (isNew) await folder.removeEntry(name).catch(() => {});
      throw error;
    }
  } catch (error) {
    throw driveFailure(error);
  }
}

export async function removeDriveFile(drive: DriveFolder, path: string): Promise<void> {
  const [folder, name] = split(path);
  try {
    await (await folderAt(drive, folder)).removeEntry(name);
  } catch (error) {
    throw driveFailure(error);
  }
}

function driveFailure(error: unknown): Error {
  if (named(error, 'QuotaExceededError')) return new CodedError('DRIVE_FULL', texts.driveFull);
  if (named(error, 'NotAllowedError', 'SecurityError', 'NoModificationAllowedError'))
    return new CodedError('DRIVE_REFUSED', texts.driveRefused);
  if (named(error, 'NotFoundError', 'InvalidStateError', 'NotReadableError', 'AbortError'))
    return new CodedError('DRIVE_GONE', texts.driveGone);
  return error instanceof Error ? error : new Error(String(error));
}
