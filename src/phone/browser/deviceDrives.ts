import { shared } from '../../base/runs.ts';
import type { DriveKind, Drives } from '../drives.ts';
import { type DriveFolder, isThere, readDriveFile, versionOnDrive } from './driveFolder.ts';
import { shelf } from './shelves.ts';
import { texts } from './texts.ts';

declare global {
  interface Window {
    /** Exists only in browsers that let a person give a page access to a folder. */
    showDirectoryPicker?(options: { id: string; mode: 'readwrite' }): Promise<DriveFolder>;
  }
  interface FileSystemDirectoryHandle {
    requestPermission?(options: { mode: 'readwrite' }): Promise<PermissionState>;
  }
}

export interface OpenDrive {
  kind: DriveKind;
  folder: DriveFolder;
  /** Identifies the drive as long as it is plugged in. */
  number: number;
  /**
   * The version of the file in which a device describes itself: one device may be replaced by another in the same
   * place.
   */
  version: string | null;
  /** The number of the device that a card is in. Known only if no other device was open. */
  holder?: number;
}

export interface DeviceDrives extends Drives {
  /** The drives that are open and still plugged in, devices before their cards. */
  plugged(...kinds: DriveKind[]): Promise<OpenDrive[]>;
}

const MODE = { mode: 'readwrite' } as const;
const MOST_KEPT = 4;
/** The file in which a Garmin device describes itself. */
export const DEVICE_FILE = 'Garmin/GarminDevice.xml';
const isCard = ({ kind }: OpenDrive) => kind === 'card';

/** Null in browsers that give pages no access to folders. */
export function deviceDrives(): DeviceDrives | null {
  if (!window.showDirectoryPicker) return null;
  const kept = shelf('drives');
  let drives: OpenDrive[] = [];
  // Virtual devices count from 0, and a screen may still know numbers from before a reload.
  let opened = Date.now();

  const keptFolders = async () => ((await kept.get('folders').catch(() => null)) ?? []) as DriveFolder[];

  /**
   * Stores the open drives. Drives that aren't plugged in today are kept too, because many people have more than one
   * device.
   */
  async function remember() {
    // A folder is recognised as a card by the device that is already open, so devices come first.
    const [cards, devices] = [drives.filter(isCard), drives.filter((drive) => !isCard(drive))];
    const opened = [...devices, ...cards].map(({ folder }) => folder);
    const others: DriveFolder[] = [];
    for (const folder of await keptFolders()) {
      const isSame = await Promise.all(opened.map((other) => other.isSameEntry(folder)));
      if (!isSame.includes(true)) others.push(folder);
    }
    await kept.put('folders', [...opened, ...others].slice(0, MOST_KEPT)).catch(() => {});
  }

  async function kindOf(folder: DriveFolder): Promise<DriveKind | null> {
    if (await readDriveFile(folder, DEVICE_FILE)) return 'garmin';
    if (await readDriveFile(folder, 'System/Profile.bin')) return 'bryton';
    return drives.some(({ kind }) => kind === 'garmin') ? 'card' : null;
  }

  async function isOpen(folder: DriveFolder): Promise<boolean> {
    return (await Promise.all(drives.map((drive) => drive.folder.isSameEntry(folder)))).includes(true);
  }

  async function take(folder: DriveFolder): Promise<DriveKind | null> {
    const kind = await kindOf(folder);
    const version = await versionOnDrive(folder, DEVICE_FILE);
    if (!kind || (await isOpen(folder))) return kind;
    const [device, other] = drives.filter((drive) => drive.kind === 'garmin');
    const holder = kind === 'card' && !other ? device?.number : undefined;
    drives = [...drives, { kind, folder, number: opened++, version, holder }];
    return kind;
  }

  /** The drive as it is now; null if it was pulled out. */
  async function asFound(drive: OpenDrive): Promise<OpenDrive | null> {
    if (!(await isThere(drive.folder))) return null;
    const version = await versionOnDrive(drive.folder, DEVICE_FILE);
    if (version === null || version === drive.version) return drive;
    return drive.version === null ? null : { ...drive, version, number: opened++ };
  }

  async function lookAfter(): Promise<void> {
    const asked = drives;
    const found = await Promise.all(asked.map(asFound));
    // Another drive may have been opened meanwhile.
    drives = drives.flatMap((drive) => (asked.includes(drive) ? (found[asked.indexOf(drive)] ?? []) : drive));
  }

  /** Opens drives from earlier visits that aren't open yet, if the person still lets the app use them. */
  async function reopen(): Promise<DriveKind | null> {
    let first: DriveKind | null = null;
    await lookAfter();
    for (const folder of await keptFolders()) {
      if (await isOpen(folder)) continue;
      const allowed = await folder.requestPermission?.(MODE).catch(() => 'denied');
      if (!(allowed === undefined || allowed === 'granted') || !(await isThere(folder))) continue;
      const kind = await take(folder);
      first ??= kind;
    }
    return first;
  }

  /** Shared, because a double tap would ask for a second dialog, which the browser refuses. */
  const add = shared(async (): Promise<DriveKind | null> => {
    let folder: DriveFolder;
    try {
      folder = await window.showDirectoryPicker!({ id: 'device', ...MODE });
    } catch (error) {
      // A SecurityError means that the tap was too long ago, because the browser first asked about an earlier drive.
      // This dialog then needs another tap.
      if (error instanceof Error && /^(Abort|Security)Error$/.test(error.name)) return null;
      throw error;
    }
    const kind = await take(folder);
    if (!kind) throw new Error(texts.noDeviceDrive);
    await remember();
    return kind;
  });

  return {
    open: shared(async () => (await reopen()) ?? add()),
    add,
    has: (kind) => drives.some((drive) => drive.kind === kind),
    async plugged(...kinds) {
      await lookAfter();
      return drives
        .filter(({ kind }) => kinds.includes(kind))
        .sort((a, b) => kinds.indexOf(a.kind) - kinds.indexOf(b.kind));
    },
  };
}
