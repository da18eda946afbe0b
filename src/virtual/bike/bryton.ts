/*
 * Simulates a bike computer that the app reaches over USB as a store of files. The module's calls
 * for connecting, listing, reading, writing and removing run through the cable and then the
 * permission check before they touch the state. Rides are kept as logs and turned into FIT files
 * on reading, whereas other files are stored as base64. The remaining functions act from outside
 * the app: they plug the cable, change the permission, limit the room, record rides and show what
 * the device holds.
 */
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { DAY_MS } from '../../base/calendarDays.ts';
import { isFileName } from '../../base/fileNames.ts';
import { either } from '../../base/language.ts';
import type { BrytonUsbModule } from '../../phone/modules/brytonUsb.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { createCable } from '../cable.ts';
import { createCallRunner } from '../callControl.ts';
import type { DeskContent } from '../deskContents.ts';
import type { SportKind } from '../generator/activities.ts';
import { toFit } from '../generator/encodeFit.ts';
import { activityOf, newLog, type WatchLog } from '../watch/watchLogs.ts';
import { routeOf, workoutOf } from './brytonContents.ts';
import { gridFile, limitsOf, profileFile, shownScreens } from './brytonFiles.ts';

/** Everything that survives a restart. Files are in base64. */
export interface BrytonState {
  rides: WatchLog[];
  files: Record<string, string>;
}

/**
 * Derived from what createBryton returns, so a change to that object changes this type too.
 */
export type VirtualBryton = ReturnType<typeof createBryton>;

interface BrytonOptions {
  onChange?: () => void;
  kept?: BrytonState | null;
  /** How long each call takes. */
  delayMs?: number;
}

const maker = { manufacturer: 267, product: 60, serial: 600123 };
const PROFILE = 'System/Profile.bin';
const GRID = 'System/Grid.ini';
/**
 * The complete list of folders, as no call creates one. Paths have no leading slash, and the empty
 * string is the root.
 */
const FOLDERS = ['', 'System', 'System/Plan', 'System/Plan/Cycling', 'Tracks'];
/**
 * Seeds count up from here in the order of recording. The first one also marks the oldest ride,
 * for which fileName uses capitals.
 */
const FIRST_SEED = 900;

/**
 * Permission and free room are held beside the state and are not part of it. A device created
 * again from kept state therefore starts with access granted and unlimited room.
 */
export function createBryton({ onChange = () => {}, kept, delayMs }: BrytonOptions = {}) {
  const control = createCallRunner(delayMs);
  const cable = createCable(
    control,
    'BRYTON_NOT_FOUND',
    either('No Bryton is attached', 'Aucun Bryton n’est branché'),
  );
  // Kept state is used as it is and changed in place, not copied. Without it, the device starts
  // with rides from 6, 3 and 1 days ago, oldest first, with seeds 900, 901 and 902.
  const state: BrytonState = kept ?? {
    rides: [6, 3, 1].map((daysAgo, i) =>
      newLog('ride', FIRST_SEED + i, phone().clock.now() - daysAgo * DAY_MS),
    ),
    files: { [PROFILE]: bytesToBase64(profileFile()), [GRID]: bytesToBase64(gridFile()) },
  };
  let granted = true;
  let room = Number.POSITIVE_INFINITY;

  // The permission is read inside the work, so what counts is its value when the work runs and not
  // when the call was made.
  const onDevice = <T>(operation: string, args: unknown[], work: () => T) =>
    cable.call(operation, args, () => {
      if (!granted)
        throw new CodedError(
          'BRYTON_NOT_GRANTED',
          either('The app may not use the Bryton', 'L’app n’a pas accès au Bryton'),
        );
      return work();
    });
  const missing = (path: string) =>
    new CodedError('BRYTON_NO_FILE', either(`There is no ${path}`, `${path} n’existe pas`));
  // Rides lie in the root, so the path has to equal the bare file name. The result is undefined if
  // no ride matches, which lets read report the missing file.
  const rideFile = (path: string) => {
    const log = state.rides.find((ride) => fileName(ride) === path);
    return log && bytesToBase64(toFit(activityOf(log), maker));
  };
  // "System/Plan" gives "System", and "Tracks" gives the root "". Without Math.max, the -1 for a
  // path without a slash would cut off the last letter and give "Track".
  const folderOf = (path: string) => path.slice(0, Math.max(0, path.lastIndexOf('/')));
  const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1);
  const read = (path: string) => {
    // A stored file comes before a ride of the same name. ?? and the check for undefined let an
    // empty file count as present, although its base64 is an empty string.
    const content = state.files[path] ?? rideFile(path);
    if (content === undefined) throw missing(path);
    return content;
  };

  // Gives the files directly in the folder, without those in folders below it and without the
  // folders themselves.
  const namesIn = (folder: string) =>
    Object.keys(state.files)
      .filter((path) => folderOf(path) === folder)
      .map(nameOf);

  const module: BrytonUsbModule = {
    // Runs without the cable check, so the app gets an answer and not an error when nothing is
    // plugged in. Permission is reported only together with a plugged cable.
    detect: () =>
      control.run('detect', [], () => ({
        plugged: cable.isPlugged(),
        granted: granted && cable.isPlugged(),
      })),
    connect: () => onDevice('connect', [], () => ({ name: 'Aero 60' })),
    disconnect: () => control.run('disconnect', [], () => {}),
    listDir: (path) =>
      onDevice('listDir', [path], () => {
        if (!FOLDERS.includes(path)) throw missing(path);
        // The root has to be left out, because folderOf('') is '' too and the root would list
        // itself. For "System" this gives "Plan", and for the root it gives "System" and "Tracks".
        const folders = FOLDERS.filter((folder) => folder && folderOf(folder) === path).map(nameOf);
        return [...folders, ...namesIn(path), ...(path ? [] : state.rides.map(fileName))];
      }),
    readFile: (path) => onDevice('readFile', [path], () => read(path)),
    writeFile: (path, base64) =>
      onDevice('writeFile', [path, base64], () => {
        if (!FOLDERS.includes(folderOf(path))) throw missing(folderOf(path));
        if (!isFileName(nameOf(path))) {
          throw new CodedError(
            'BRYTON_BAD_NAME',
            either(`No file can be named ${nameOf(path)}`, `Aucun fichier ne peut s’appeler ${nameOf(path)}`),
          );
        }
        // Counts just the growth over the file being replaced. Writing 60 bytes over 100 gives
        // -40, which fits even when the device is full and frees 40 bytes. A new file counts in
        // full.
        const more = base64ToBytes(base64).length - base64ToBytes(state.files[path] ?? '').length;
        if (more > room) {
          throw new CodedError(
            'BRYTON_FULL',
            either('The device has no room left.', 'L’appareil n’a plus de place.'),
          );
        }
        // Reached after all checks have passed, so a refused write leaves room and files untouched
        // and doesn't call onChange.
        room -= more;
        state.files[path] = bytesToBase64(base64ToBytes(base64));
        onChange();
      }),
    removeFile: (path) =>
      onDevice('removeFile', [path], () => {
        room += base64ToBytes(read(path)).length;
        delete state.files[path];
        onChange();
      }),
  };
  return {
    control,
    module,
    plugIn: cable.plugIn,
    unplug: cable.unplug,
    isPlugged: cable.isPlugged,
    /** Sets whether the phone's user lets the app use the device. */
    setGranted(on: boolean) {
      granted = on;
    },
    isGranted: () => granted,
    /** From now on, the device accepts only this many more bytes. */
    leaveRoom(bytes: number) {
      room = bytes;
    },
    // The next seed follows from the number of rides, so the fourth ride gets 900 + 3 = 903. This
    // relies on rides being added at the end and not taken out.
    record(sport: SportKind) {
      const { rides } = state;
      rides.push(newLog(sport, FIRST_SEED + rides.length, phone().clock.now(), rides));
      onChange();
    },
    rideCount: () => state.rides.length,
    limits: () => limitsOf(base64ToBytes(read(PROFILE))),
    contents(): DeskContent[] {
      const files = new Map(
        Object.entries(state.files).map(([path, base64]) => [path, base64ToBytes(base64)]),
      );
      // The suffix check keeps other files in Tracks from being taken for routes. The suffix is
      // then cut off, so "Loop.track" is passed on as "Loop", together with all files.
      const routes = namesIn('Tracks').filter((name) => name.endsWith('.track'));
      const workouts = namesIn('System/Plan/Cycling');
      return [
        { kind: 'screens', maker: 'bryton', screens: shownScreens(files.get(GRID)!) } satisfies DeskContent,
        ...routes.map((name) => routeOf(name.slice(0, -'.track'.length), files)),
        ...workouts.map((name) => workoutOf(files.get(`System/Plan/Cycling/${name}`)!)),
      ].filter((content) => content !== null);
    },
    /** A file as it is stored on the device. */
    file: (path: string) => base64ToBytes(read(path)),
    state,
  };
}

/** The oldest ride has its file extension in capitals. */
const fileName = ({ startMs, seed }: WatchLog) => {
  // Takes the UTC start without the century and the milliseconds: 2026-03-01T08:05:09.123Z becomes
  // 260301080509. Since the name is computed from the log each time, a ride keeps it as long as
  // its start and seed stay the same.
  const digits = new Date(startMs).toISOString().replace(/\D/g, '').slice(2, 14);
  return seed === FIRST_SEED ? `${digits}.FIT` : `${digits}.fit`;
};
