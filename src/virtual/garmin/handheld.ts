/*
 * Simulates a handheld whose memory and cards appear to the app as numbered volumes. Calls go
 * through the cable, and file calls also need the drives to be mounted, which `connect` does after
 * an optional countdown. Files are assembled on demand from two parts of `state`: the recorded
 * logs and the GPX folders. Methods that change `state` modify it in place and then call
 * `onChange`, so that the owner can store it.
 */
import { bytesToBase64 } from '../../base/bytes.ts';
import { isFileName } from '../../base/fileNames.ts';
import { either } from '../../base/language.ts';
import { sleep } from '../../phone/clock.ts';
import type { GarminModule } from '../../phone/modules/garmin.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { createCable } from '../cable.ts';
import { type CallControl, createCallRunner } from '../callControl.ts';
import type { DeskContent } from '../deskContents.ts';
import { createEvents, type EventSource } from '../events.ts';
import type { SportKind } from '../generator/activities.ts';
import type { Line } from '../line.ts';
import { drivesOnDesk } from './drivesOnDesk.ts';
import { etrex, type Folder, type HandheldModel } from './handheldContents.ts';
import {
  fileTime,
  type HandheldFiles,
  type HandheldLogs,
  newOuting,
  outingCount,
  recordedFiles,
} from './handheldFiles.ts';

export interface HandheldState extends HandheldLogs {
  /** The other files in the device's GPX folder, and then those of each card. */
  folders: Folder[];
  /** The number of cards in the device. */
  cards: number;
}

/** A handheld that appears as several drives: its own memory and its cards. */
export interface Handheld {
  model: HandheldModel;
  module: GarminModule;
  control: CallControl;
  plugIn(): void;
  unplug(): void;
  isPlugged(): boolean;
  /** Inserts or removes cards. The files on them are kept. */
  holdCards(count: number): void;
  outingCount(): number;
  contents(): DeskContent[];
  record(sport: SportKind): void;
  /** Everything that survives a restart. */
  state: HandheldState;
}

export interface HandheldOptions {
  model?: HandheldModel;
  events?: EventSource<{ GarminMountWaiting: { secondsLeft: number } }>;
  /** How long it takes until the phone sees the drives. */
  mountSeconds?: number;
  onChange?: () => void;
  kept?: Partial<HandheldState> | null;
  cards?: number;
  /** The volume number of the device's own memory. Its cards follow. */
  firstVolume?: number;
}

/**
 * Also determines how many folders exist: one for the device and one for each possible card. A
 * count passed to `holdCards` must not exceed this.
 */
export const MOST_CARDS = 2;

export function createHandheld(options: HandheldOptions = {}): Handheld {
  const { model = etrex, events = createEvents(), mountSeconds = 0, onChange = () => {} } = options;
  const { cards = 1, firstVolume = 0 } = options;
  const control = createCallRunner();
  const { kept } = options;
  // Fills the gaps in a kept state. Sample logs are generated only if nothing was kept, as
  // otherwise a known device would suddenly have outings it never recorded.
  const none: HandheldLogs = { running: [], tracks: [], saved: [], activities: [] };
  // Earlier versions stored fewer fields.
  const state: HandheldState = {
    cards,
    ...(kept ? none : model.logs(phone().clock.now())),
    ...kept,
    folders: kept?.folders ?? [model.folder()],
  };
  // The same array as in `state`, so files written through it are part of what is kept.
  const { folders } = state;
  while (folders.length <= MOST_CARDS) folders.push({});
  const cable = createCable(
    control,
    'GARMIN_NOT_FOUND',
    either('No Garmin device is attached', 'Aucun appareil Garmin n’est branché'),
  );
  // Not part of `state`, so the drives have to be mounted again after a restart.
  let mounted = false;

  /** Files can be reached only once the drives are mounted. */
  const onDrive = <T>(operation: string, args: unknown[], work: () => T) =>
    cable.call(operation, args, () => {
      if (!mounted)
        throw new CodedError(
          'GARMIN_NOT_MOUNTED',
          either('The drives are not there yet', 'Les lecteurs ne sont pas encore là'),
        );
      return work();
    });
  // Volume numbers count from `firstVolume`. With `firstVolume` 0 and one card, 0 and 1 are valid;
  // 2 has a folder as well, but is rejected until a second card is inserted.
  const folder = (volumeIndex: number): Folder => {
    const at = volumeIndex - firstVolume;
    const files = folders[at];
    if (!files || at > state.cards)
      throw new CodedError('GARMIN_NO_VOLUME', `There is no volume ${volumeIndex}`);
    return files;
  };

  /** All files below the drive's folder "Garmin". */
  function filesOf(volumeIndex: number): HandheldFiles {
    const own = Object.entries(folder(volumeIndex)).map(
      ([name, text]) => [`GPX/${name}`, () => text] as const,
    );
    // The folder's files come last, so one with the same path as a recorded file replaces it.
    return new Map([...(volumeIndex === firstVolume ? recordedFiles(model.name, state) : []), ...own]);
  }
  // Text is returned as it is and FIT bytes as base64. The comparison with undefined lets an empty
  // file through.
  function read(volumeIndex: number, path: string): string {
    const content = filesOf(volumeIndex).get(path)?.();
    if (content === undefined)
      throw new CodedError(
        'GARMIN_NO_FILE',
        either(`There is no file ${path}`, `Le fichier ${path} n’existe pas`),
      );
    return typeof content === 'string' ? content : bytesToBase64(content);
  }

  async function mount(line: Line): Promise<void> {
    // With `mountSeconds` 3, this emits 3, 2 and 1, a second apart. With 0, it emits nothing and
    // mounts at once.
    for (let secondsLeft = mountSeconds; secondsLeft > 0; secondsLeft--) {
      line.check();
      events.emit('GarminMountWaiting', { secondsLeft });
      await sleep(phone().clock, 1000);
    }
    // Covers the last second of waiting: if this throws, the drives stay unmounted.
    line.check();
    mounted = true;
  }

  return {
    model,
    control,
    module: {
      on: events.on,
      connect: () =>
        cable.call('connect', [], async (line) => {
          // Later calls skip the countdown until the device is unplugged or its cards change.
          if (!mounted) await mount(line);
          const own = {
            volumeIndex: firstVolume,
            hasGarminDeviceXml: true,
            activityPath: 'Garmin',
            model: model.name,
            firmwareVersion: model.firmwareVersion,
          };
          const card = {
            hasGarminDeviceXml: false,
            activityPath: '',
            model: '',
            firmwareVersion: '',
            holder: firstVolume,
          };
          const inserted = Array.from({ length: state.cards }, (_, at) => ({
            ...card,
            volumeIndex: firstVolume + at + 1,
          }));
          return { volumes: [own, ...inserted], hasSdCard: state.cards > 0 };
        }),
      // The archive's index is only listed; `filesOf` doesn't contain it, so reading it ends in
      // `GARMIN_NO_FILE`.
      listActivityFiles: (volumeIndex) =>
        onDrive('listActivityFiles', [volumeIndex], () =>
          volumeIndex === firstVolume ? [...filesOf(volumeIndex).keys(), 'GPX/Archive/index.xml'] : [],
        ),
      readActivityFile: (volumeIndex, fileName) =>
        onDrive('readActivityFile', [volumeIndex, fileName], () => read(volumeIndex, fileName)),
      activityFileVersion: (volumeIndex, fileName) =>
        onDrive('activityFileVersion', [volumeIndex, fileName], () => {
          // Generating the whole file just for this would take as long as reading it.
          const log = state.activities.find(({ startMs }) => fileName.includes(fileTime(startMs)));
          // An activity's file is generated from its log, so the log can stand for the contents.
          // Other files are identified by their length.
          return log ? JSON.stringify(log) : String(read(volumeIndex, fileName).length);
        }),
      listGpxDirFiles: (volumeIndex) =>
        onDrive('listGpxDirFiles', [volumeIndex], () => {
          // Folders are listed together with the files.
          const names = [...filesOf(volumeIndex).keys()].map((path) => /^GPX\/([^/]+)/.exec(path)?.[1] ?? []);
          // "GPX/Archive/a.gpx" gives "Archive" and "GPX/b.gpx" gives "b.gpx". Paths outside GPX
          // give an empty array, which `flat` drops, and the set leaves one "Archive" for all
          // tracks in it.
          return [...new Set(names.flat())];
        }),
      readGpxDirFile: (volumeIndex, fileName) =>
        onDrive('readGpxDirFile', [volumeIndex, fileName], () => read(volumeIndex, `GPX/${fileName}`)),
      writeGpxToSdCard: (volumeIndex, fileName, gpx) =>
        onDrive('writeGpxToSdCard', [volumeIndex, fileName, gpx], () => {
          if (!isFileName(fileName))
            throw new CodedError(
              'GARMIN_BAD_NAME',
              either(`No file can be named ${fileName}`, `Aucun fichier ne peut s’appeler ${fileName}`),
            );
          if (volumeIndex === firstVolume)
            throw new CodedError(
              'GARMIN_NO_CARD',
              either('Only a card can be written to', 'Seule une carte peut être écrite'),
            );
          // Replaces a file of the same name. `folder` throws if the card isn't inserted.
          folder(volumeIndex)[fileName] = gpx;
          onChange();
        }),
    },
    plugIn: cable.plugIn,
    unplug() {
      cable.unplug();
      mounted = false;
    },
    isPlugged: cable.isPlugged,
    holdCards(count) {
      state.cards = count;
      // The device restarts, and its drives disappear for a while.
      mounted = false;
      onChange();
    },
    outingCount: () => outingCount(state),
    // Bypasses the cable, so the desk can show the files even while the device is unplugged.
    contents: () =>
      Array.from({ length: state.cards + 1 }, (_, at) =>
        drivesOnDesk(at ? `Card ${at}: ` : '', filesOf(firstVolume + at), model),
      ).flat(),
    record(sport) {
      const { running, activities, tracks } = state;
      // The number of outings so far gives each new one a different seed: with 3 running and 4
      // archived logs it is 607, then 608. `newOuting` also needs them to keep its distance from
      // each.
      const own = [...running, ...activities, ...tracks.map(({ log }) => log)];
      const log = newOuting(sport, own.length + 600, phone().clock.now(), own);
      (model.recordsActivities ? activities : running).push(log);
      // `newOuting` may have moved the outing to before an existing one. The running log is split
      // into tracks at gaps in time and dated by its last entry, so it has to be in order.
      running.sort((one, other) => one.startMs - other.startMs);
      onChange();
    },
    state,
  };
}
