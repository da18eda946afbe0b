import { DAY_MS } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { sleep } from '../../phone/clock.ts';
import type { GarminModule } from '../../phone/modules/garmin.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { createCable } from '../cable.ts';
import { type CallControl, createCallRunner } from '../callControl.ts';
import { createEvents, type EventSource } from '../events.ts';
import type { SportKind } from '../generator/activities.ts';
import { type PlainGpxOptions, toPlainGpx } from '../generator/encodeGpx.ts';
import { courseLine } from '../generator/onCourse.ts';
import type { Line } from '../line.ts';
import { activityOf, newLog, type WatchLog } from '../watch/watchLogs.ts';

interface Track {
  fileName: string;
  log: WatchLog;
  form: PlainGpxOptions;
}

type Folder = Record<string, string>;

export interface HandheldState {
  tracks: Track[];
  /** GPX texts by name: its own memory's, then each card's. */
  folders: Folder[];
  /** Those that it holds now. */
  cards: number;
}

/** A handheld that shows itself as drives: its own memory and its cards. */
export interface Handheld {
  module: GarminModule;
  control: CallControl;
  plugIn(): void;
  unplug(): void;
  isPlugged(): boolean;
  /** Puts cards in or takes them out; what is on them stays. */
  holdCards(count: number): void;
  /** Its tracks so far. */
  trackCount(): number;
  record(sport: SportKind): void;
  /** All that outlives a restart. */
  state: HandheldState;
}

export interface HandheldOptions {
  events?: EventSource<{ GarminMountWaiting: { secondsLeft: number } }>;
  /** How long the phone needs to see the drives. */
  mountSeconds?: number;
  onChange?: () => void;
  kept?: HandheldState | null;
  cards?: number;
}

const DEVICE = 0;
export const MOST_CARDS = 2;

export function createHandheld(options: HandheldOptions = {}): Handheld {
  const { events = createEvents(), mountSeconds = 0, onChange = () => {}, cards = 1 } = options;
  const control = createCallRunner();
  const nowMs = phone().clock.now();
  const kept = options.kept ?? { tracks: firstTracks(nowMs), folders: [firstFolder()] };
  // What was kept before there could be two cards tells no number of them.
  const state: HandheldState = { cards, ...kept };
  const { tracks, folders } = state;
  while (folders.length <= MOST_CARDS) folders.push({});
  const cable = createCable(
    control,
    'GARMIN_NOT_FOUND',
    either('No Garmin device is attached', 'Aucun appareil Garmin n’est branché'),
  );
  let mounted = false;

  /** Files can be reached once the drives are there. */
  const onDrive = <T>(operation: string, args: unknown[], work: () => T) =>
    cable.call(operation, args, () => {
      if (!mounted)
        throw new CodedError(
          'GARMIN_NOT_MOUNTED',
          either('The drives are not there yet', 'Les lecteurs ne sont pas encore là'),
        );
      return work();
    });
  const folder = (volumeIndex: number): Folder => {
    const files = folders[volumeIndex];
    if (!files || volumeIndex > state.cards)
      throw new CodedError('GARMIN_NO_VOLUME', `There is no volume ${volumeIndex}`);
    return files;
  };
  const missing = (name: string) => new CodedError('GARMIN_NO_FILE', `There is no file ${name}`);

  async function mount(line: Line): Promise<void> {
    for (let secondsLeft = mountSeconds; secondsLeft > 0; secondsLeft--) {
      line.check();
      events.emit('GarminMountWaiting', { secondsLeft });
      await sleep(phone().clock, 1000);
    }
    line.check();
    mounted = true;
  }

  return {
    control,
    module: {
      on: events.on,
      connect: () =>
        cable.call('connect', [], async (line) => {
          if (!mounted) await mount(line);
          const own = {
            volumeIndex: DEVICE,
            hasGarminDeviceXml: true,
            activityPath: 'Garmin/GPX/Archive',
            model: 'eTrex 32x',
            firmwareVersion: '2.90',
          };
          const card = { hasGarminDeviceXml: false, activityPath: '', model: '', firmwareVersion: '' };
          const inserted = Array.from({ length: state.cards }, (_, at) => ({ ...card, volumeIndex: at + 1 }));
          return { volumes: [own, ...inserted], hasSdCard: state.cards > 0 };
        }),
      listActivityFiles: (volumeIndex) =>
        onDrive('listActivityFiles', [volumeIndex], () =>
          volumeIndex === DEVICE ? [...tracks.map(({ fileName }) => fileName), 'index.xml'] : [],
        ),
      readActivityFile: (volumeIndex, fileName) =>
        onDrive('readActivityFile', [volumeIndex, fileName], () => {
          const track = tracks.find((each) => each.fileName === fileName);
          if (!track || volumeIndex !== DEVICE) throw missing(fileName);
          return toPlainGpx(activityOf(track.log), track.form);
        }),
      listGpxDirFiles: (volumeIndex) =>
        onDrive('listGpxDirFiles', [volumeIndex], () => Object.keys(folder(volumeIndex))),
      readGpxDirFile: (volumeIndex, fileName) =>
        onDrive('readGpxDirFile', [volumeIndex, fileName], () => {
          const text = folder(volumeIndex)[fileName];
          if (text === undefined) throw missing(fileName);
          return text;
        }),
      writeGpxToSdCard: (volumeIndex, fileName, gpx) =>
        onDrive('writeGpxToSdCard', [volumeIndex, fileName, gpx], () => {
          if (/[\\/:*?"<>|]/.test(fileName))
            throw new CodedError('GARMIN_BAD_NAME', `No file can be named ${fileName}`);
          if (volumeIndex === DEVICE) throw new CodedError('GARMIN_NO_CARD', 'Only a card can be written to');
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
      // The device starts anew, and its drives with it.
      mounted = false;
      onChange();
    },
    trackCount: () => tracks.length,
    record(sport) {
      const logs = tracks.map(({ log }) => log);
      tracks.push(trackOf(newLog(sport, tracks.length + 500, phone().clock.now(), logs)));
      onChange();
    },
    state,
  };
}

const trackOf = (log: WatchLog, form: PlainGpxOptions = {}): Track => {
  const time = new Date(log.startMs).toISOString();
  return { fileName: `Track_${time.slice(0, 10)} ${time.slice(11, 19).replaceAll(':', '')}.gpx`, log, form };
};

/** With a name, without one, without any time, and with a file name in capitals. */
function firstTracks(nowMs: number): Track[] {
  const named = trackOf(newLog('hike', 501, nowMs - 3 * DAY_MS), { name: 'Calanques & back' });
  const nameless = trackOf(newLog('hike', 502, nowMs - 8 * DAY_MS), { name: null });
  const timeless = trackOf(newLog('hike', 503, nowMs - 12 * DAY_MS), { name: 'Old way', times: false });
  const loud = trackOf(newLog('hike', 504, nowMs - 15 * DAY_MS));
  return [named, nameless, timeless, { ...loud, fileName: loud.fileName.toUpperCase() }];
}

function firstFolder(): Folder {
  const head =
    '<?xml version="1.0" encoding="UTF-8"?>\n<gpx xmlns="http://www.topografix.com/GPX/1/1" version="1.1">';
  const points = courseLine('hike', 3, 4000, 50).map(
    ({ latitude, longitude, altitude }) =>
      `<rtept lat="${latitude.toFixed(6)}" lon="${longitude.toFixed(6)}"><ele>${altitude}</ele></rtept>`,
  );
  return {
    'Waypoints_12-SEP-26.gpx': `${head}\n<wpt lat="43.231800" lon="5.438200"><name>Car park</name></wpt>\n<wpt lat="43.211200" lon="5.455800"><name>Cove</name></wpt>\n</gpx>\n`,
    'Été 100% & Hütte #2.gpx': `${head}\n<rte>\n${points.slice(0, 30).join('\n')}\n</rte>\n</gpx>\n`,
    'To the cove.gpx': `${head}\n<rte><name>To the cove</name>\n${points.join('\n')}\n</rte>\n</gpx>\n`,
  };
}
